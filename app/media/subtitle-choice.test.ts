/*
 * Checks which caption file an episode gets for a wished language, and how the choice is reported.
 * Resources pass through normalizeResource first, so the episodes carry the ids and indexes that
 * the choice relies on. The table covers a language's own file, lending between declared
 * languages, strict mode and older files without a language; the last test takes an episode built
 * by hand.
 */
import { describe, expect, it } from "vitest";
import { normalizeResource } from "./normalize";
import { mediaEpisodeForLanguage } from "./subtitle-choice";
import type { MediaEpisode, MediaResource, SubtitleTrack } from "./types";

const track = (language: string, known: Partial<SubtitleTrack> = {}): SubtitleTrack => ({
  mediaType: "video",
  episodeIndex: 0,
  language,
  fileName: `${language}.vtt`,
  url: `https://example.org/${language}.vtt?t=1`,
  ...known,
});

/** The captions of a one-episode resource: which file was chosen, in which language, and its state. */
function choice(resource: Partial<MediaResource>, language: string | undefined, strict = false) {
  const item = normalizeResource({ id: "r", videoURLs: ["https://example.org/v.mp4"], ...resource });
  const episode = mediaEpisodeForLanguage(item.episodes[0] as MediaEpisode, item, language, strict);
  // The order is the wished language, the language of the file really used, the state, and the
  // identity made of episode, file language and file name.
  return [
    episode.subtitleLanguage,
    episode.subtitleSourceLanguage,
    episode.subtitleSelectionStatus,
    episode.subtitleSelectionIdentity,
  ];
}

/**
 * The file names no language, so its language is inferred from the declared ones: BR and PT
 * declared gives BR, EN and PT gives PT, and EN and ES gives none.
 */
const legacy = { subtitleFileNames: ["old.vtt"], subtitleURLs: ["https://example.org/old.vtt"] };

describe("the captions for a language", () => {
  // The wished language is still reported when no file is found.
  const absent = (language: string) => [language, undefined, "absent", undefined];
  // The EN track has a file name but no link: it still counts as a file, and its state is
  // needsAccess.
  const brAndEn = { mediaLanguages: ["BR", "EN"], subtitleTracks: [track("BR"), track("EN", { url: "" })] };
  // Lending needs exactly one candidate. An older file that mirrors a track is not counted: with
  // PT and EN declared it is inferred as PT, which the PT track already covers, so that track
  // alone is left to lend to EN. In the row with two BR tracks, the blank name is trimmed to empty
  // and filled from the second track, as is the link, while the key "k" stays.
  it.each([
    ["the language's own file", brAndEn, "BR", false, ["BR", "BR", "ready", "r-video-0:BR:BR.vtt"]],
    [
      "its own file without access yet",
      brAndEn,
      "EN",
      false,
      ["EN", "EN", "needsAccess", "r-video-0:EN:EN.vtt"],
    ],
    ["a language that the resource lacks", brAndEn, "PT", false, absent("PT")],
    [
      "no wish: the first declared language",
      brAndEn,
      undefined,
      false,
      ["BR", "BR", "ready", "r-video-0:BR:BR.vtt"],
    ],
    [
      "the only file is lent to another declared language",
      { mediaLanguages: ["BR", "PT"], subtitleTracks: [track("BR")] },
      "PT",
      false,
      ["PT", "BR", "ready", "r-video-0:BR:BR.vtt"],
    ],
    [
      "strictly, a track is never lent",
      { mediaLanguages: ["BR", "PT"], subtitleTracks: [track("BR")] },
      "PT",
      true,
      absent("PT"),
    ],
    [
      "one of two files can't be lent: neither is the obvious one",
      { mediaLanguages: ["BR", "EN", "ES"], subtitleTracks: [track("BR"), track("EN")] },
      "ES",
      false,
      absent("ES"),
    ],
    [
      "strictly, an older Portuguese file serves both varieties",
      { mediaLanguages: ["BR", "PT"], ...legacy },
      "PT",
      true,
      ["PT", "BR", "ready", "r-video-0:BR:old.vtt"],
    ],
    [
      "an older file is Portuguese where Portuguese is declared",
      { mediaLanguages: ["EN", "PT"], ...legacy },
      "PT",
      false,
      ["PT", "PT", "ready", "r-video-0:PT:old.vtt"],
    ],
    [
      "an older file that mirrors a track is no second candidate",
      { mediaLanguages: ["PT", "EN"], subtitleTracks: [track("PT")], ...legacy },
      "EN",
      false,
      ["EN", "PT", "ready", "r-video-0:PT:PT.vtt"],
    ],
    [
      "an older file of an unknown language mirrors a track by its name",
      { mediaLanguages: ["EN", "ES"], subtitleTracks: [track("EN", { fileName: "old.vtt" })], ...legacy },
      "ES",
      false,
      ["ES", "EN", "ready", "r-video-0:EN:old.vtt"],
    ],
    [
      "a second track of a language fills in what the first lacks",
      {
        mediaLanguages: ["BR"],
        subtitleTracks: [track("BR", { url: undefined, fileName: " ", objectKey: "k" }), track("BR")],
      },
      "BR",
      false,
      ["BR", "BR", "ready", "r-video-0:BR:BR.vtt"],
    ],
    [
      "tracks of other episodes don't count",
      { mediaLanguages: ["BR"], subtitleTracks: [track("BR", { episodeIndex: 1 })] },
      "BR",
      false,
      absent("BR"),
    ],
  ])("%s", (_case, resource, language, strict, expected) => {
    expect(choice(resource, language, strict)).toEqual(expected);
  });

  it("reads an episode that was not made from a resource by the language it was saved in", () => {
    const item = normalizeResource({ id: "r", mediaLanguages: ["BR", "EN"] });
    // Without tracks or a legacy record, the choice falls back to subtitleURL and
    // subtitleSourceLanguage. If the saved EN were ignored, BR would be inferred from the declared
    // languages and the identity would name BR.
    const download = {
      id: "d",
      title: "",
      streamURL: "",
      subtitleURL: "file:///a.vtt?x",
      subtitleSourceLanguage: "EN",
    };
    // With neither file name nor key, the identity uses the link up to its query.
    expect(mediaEpisodeForLanguage(download as MediaEpisode, item, "EN")).toMatchObject({
      subtitleSelectionStatus: "ready",
      subtitleSelectionIdentity: "d:EN:file:///a.vtt",
    });
  });
});
