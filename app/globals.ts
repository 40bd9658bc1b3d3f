import { accountID, avatar, document, episode, pointer, profile, stamp } from "./account/document";
import { SeparateEngine } from "./account/sync-engine";
import {
  catalogLanguages,
  compare,
  learningHeadwordAllowed,
  mergeSummary,
  primary,
  sourceHeadwordIdentity,
} from "./dictionaries/imported-rules";
import {
  acceptsKind,
  detachedForms,
  finiteCandidates,
  nominalCandidates,
} from "./dictionaries/inflection-rules";
import { relatedHeadwordMatch, relatedSources, relatedSummaries } from "./dictionaries/related-entries";
import { definitions, numbered } from "./dictionaries/study-definitions";
import {
  inflectionBucket as bucket,
  createResolver,
  normalizeForm as normalize,
  wordInflections,
} from "./dictionaries/word-inflections";
import { create, duration, render } from "./player/player-episode-picker";

/**
 * Self-contained modules that the page publishes under fixed names, for whatever else runs beside this code.
 * Inside the code they are imported.
 */
Object.assign(globalThis, {
  VeltranaAccountSync: {
    Engine: SeparateEngine,
    accountID,
    avatar,
    profile,
    document,
    pointer,
    episode,
    stamp,
  },
  VeltranaEpisodePicker: { create, render, duration },
  VeltranaImportedVocabulary: {
    catalogLanguages,
    compare,
    definitions,
    numbered,
    mergeSummary,
    primary,
    learningHeadwordAllowed,
    sourceHeadwordIdentity,
    relatedHeadwordMatch,
    relatedSummaries,
    relatedSources,
  },
  VeltranaWordInflections: {
    ...wordInflections,
    acceptsKind,
    createResolver,
    bucket,
    normalize,
    nominalCandidates,
    detachedForms,
    finiteCandidates,
  },
});
