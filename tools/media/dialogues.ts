/*
 * Turns the text files of the series into records: fields at the head, then resources begun by "#
 * " and their episodes by "## ". `parseSeries` goes through the text once and keeps the open
 * resource, episode and line as its state. A heading or a new speaker closes the open line, which
 * must be complete by then. The fields of a resource are settled when its first episode begins,
 * because the spoken lines depend on its languages; the speakers are compared with the cast at the
 * end.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { isMediaLanguage } from "../../app/media/languages";
import type { MediaLanguage } from "../../app/shared/constants";

export interface Character {
  name: string;
  kind: string;
}

export interface Line {
  speaker: string;
  /** The spoken text in each language of the resource. */
  text: Partial<Record<MediaLanguage, string>>;
  chinese: string;
  /** The drawn scene of a video. */
  place: string;
}

export interface Episode {
  title: string;
  lines: Line[];
}

export interface Resource {
  id: string;
  languages: MediaLanguage[];
  levels: string[];
  /** Main category, then subcategories. */
  category: string[];
  season: number | undefined;
  /**
   * A day such as 2026-01-01, to which `recordOf` adds the time.
   */
  created: string;
  episodes: Episode[];
}

export interface Series {
  slug: string;
  title: string;
  uploader: string;
  summary: string;
  cast: Character[];
  resources: Resource[];
}

/**
 * Field names are in lower case and speakers begin with a capital, so no line matches both this
 * and `SPOKEN`.
 */
const FIELD = /^([a-z]+): (.+)$/;
/**
 * Also matches a language code, as in "PT: Olá!". Codes are recognized before speakers, so nobody
 * in a cast can be named like one.
 */
const SPOKEN = /^(\p{Lu}[\p{L} ]*): (.+)$/u;
const SENTENCE_END = /[.!?…]$/;
/**
 * A quotation mark or a Latin letter at the start is refused, even if Chinese follows.
 */
const CHINESE_START = /^[\u3400-\u4dbf\u4e00-\u9fff]/;

function list(value: string, separator: string): string[] {
  return value.split(separator).map((part) => part.trim());
}

/** Reads one series; a mistake in the text is reported with its line. */
export function parseSeries(slug: string, source: string): Series {
  const head = new Map<string, string>();
  const resources: Resource[] = [];
  // Points to the head until the first resource begins, then to that resource's own fields.
  let fields = head;
  let resource: Resource | undefined;
  let episode: Episode | undefined;
  let line: Line | undefined;
  // Holds for the lines that follow, until another place is named or a new episode begins.
  let place = "";
  let number = 0;

  // Where later code relies on a check, write `return fail(…)`: TypeScript doesn't narrow types
  // after a plain call, since the constant has no declared type.
  const fail = (problem: string): never => {
    throw new Error(`${slug}.txt, line ${number}: ${problem}`);
  };
  // A resource's own value wins over the head's, so what all resources share can be written once
  // in the head.
  const field = (name: string): string => fields.get(name) ?? head.get(name) ?? fail(`no "${name}"`);

  // Runs when a later text shows that the line is over, so the reported number is that of the
  // closing text. Hence "the line before" in the messages.
  const closeLine = () => {
    if (!line) return;
    if (!line.chinese) fail(`no translation of the line before`);
    for (const language of resource?.languages ?? []) {
      if (!line.text[language]) fail(`no ${language} text of the line before`);
    }
    line = undefined;
  };
  const completeResource = () => {
    if (!resource) return;
    // An unknown code drops out here; if none is left, the first spoken line fails with "no
    // language".
    resource.languages = list(field("languages"), ",").filter(isMediaLanguage);
    resource.levels = list(field("levels"), ",");
    resource.category = list(field("category"), "·");
    resource.created = field("created");
    // Read from the resource alone: a season in the head isn't passed on.
    const season = fields.get("season");
    resource.season = season ? Number(season) : undefined;
  };

  for (const raw of source.split("\n")) {
    // Counted before empty lines are skipped, so that the number agrees with the file.
    number += 1;
    const text = raw.trim();
    if (!text) continue;
    if (text.startsWith("## ")) {
      closeLine();
      if (!resource) fail("an episode outside a resource");
      // Happens once for a resource, so its fields must stand before its first episode.
      if (resource?.episodes.length === 0) completeResource();
      episode = { title: text.slice(3), lines: [] };
      place = "";
      resource?.episodes.push(episode);
      continue;
    }
    if (text.startsWith("# ")) {
      closeLine();
      fields = new Map();
      episode = undefined;
      resource = {
        id: text.slice(2),
        languages: [],
        levels: [],
        category: [],
        season: undefined,
        created: "",
        episodes: [],
      };
      resources.push(resource);
      continue;
    }
    const [, key, value] = FIELD.exec(text) ?? [];
    if (key && value) {
      if (!episode) fields.set(key, value);
      else if (key === "place") place = value;
      else fail(`unknown field "${key}"`);
      continue;
    }
    if (!episode || !resource) return fail("a text outside an episode");
    const [, name, spoken] = SPOKEN.exec(text) ?? [];
    if (name && spoken) {
      if (!SENTENCE_END.test(spoken)) fail("the text doesn't end a sentence");
      if (isMediaLanguage(name)) {
        if (!line) return fail(`a ${name} text without a speaker`);
        line.text[name] = spoken;
        continue;
      }
      closeLine();
      // The speaker's line is in the first language listed. With "BR, PT", "Ana: Oi!" fills BR,
      // and "PT: Olá!" below it adds PT to the same line.
      const [language] = resource.languages;
      if (!language) return fail("no language");
      line = { speaker: name, text: { [language]: spoken }, chinese: "", place };
      episode.lines.push(line);
    } else {
      if (!line) return fail("a translation without a text");
      if (!CHINESE_START.test(text)) fail("a translation begins with a Chinese character");
      line.chinese = text;
    }
  }
  // Nothing follows the last line to close it, so it is checked here.
  closeLine();

  // Title, uploader and summary belong to the series, so the fields of the last resource must not
  // win here.
  fields = head;
  return {
    slug,
    title: field("title"),
    uploader: field("uploader"),
    summary: field("summary"),
    cast: castOf(head.get("cast"), resources, slug),
    resources,
  };
}

/** "Ana (woman), Rui (man)"; whoever speaks must be among them. */
function castOf(text = "", resources: Resource[], slug: string): Character[] {
  // "Ana (woman)" gives the name Ana and the kind woman. An entry without brackets drops out, and
  // its person is then reported on speaking.
  const cast = list(text, ",").flatMap((entry) => {
    const [, name, kind] = /^(.+) \((.+)\)$/.exec(entry) ?? [];
    return name && kind ? { name, kind } : [];
  });
  for (const { speaker } of resources.flatMap(({ episodes }) => episodes.flatMap(({ lines }) => lines))) {
    if (!cast.some(({ name }) => name === speaker))
      throw new Error(`${slug}.txt: "${speaker}" is not in the cast`);
  }
  return cast;
}

/** All series of a folder, by file name. */
export function readSeries(folder: string): Series[] {
  return readdirSync(folder)
    .filter((name) => name.endsWith(".txt"))
    .sort()
    .map((name) => parseSeries(name.slice(0, -4), readFileSync(join(folder, name), "utf8")));
}
