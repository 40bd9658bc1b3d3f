import { shell } from "./state";
import { storeText } from "./storage";

/** The interface languages. Their order is the order of every list of translations. */
export const LANGUAGES = [
  { value: "chinese", name: "中文", page: "zh-Hans", numbers: "zh-CN", legal: "zh" },
  { value: "english", name: "English", page: "en", numbers: "en", legal: "en" },
  { value: "portugueseBR", name: "Português BR", page: "pt-BR", numbers: "pt-BR", legal: "pt" },
  { value: "portuguesePT", name: "Português PT", page: "pt-PT", numbers: "pt-PT", legal: "pt" },
] as const;

const translations: Record<string, readonly [string, string, string, string]> = {
  video: ["视频", "Video", "Vídeo", "Vídeo"],
  podcast: ["播客", "Podcast", "Podcast", "Podcast"],
  reading: ["阅读", "Reading", "Leitura", "Leitura"],
  words: ["单词", "Words", "Palavras", "Palavras"],
  resources: ["资源", "Resources", "Recursos", "Recursos"],
  profile: ["我的", "Mine", "Perfil", "Perfil"],
};

export function languageIndex(): 0 | 1 | 2 | 3 {
  const index = LANGUAGES.findIndex((language) => language.value === shell.language);
  return Math.max(index, 0) as 0 | 1 | 2 | 3;
}

const current = () => LANGUAGES[languageIndex()];

/** Takes a chosen interface language, for later starts too. Any other text changes nothing. */
export function chooseLanguage(value: string | undefined): void {
  const language = LANGUAGES.find((known) => known.value === value);
  if (!language) return;
  shell.language = language.value;
  storeText("veltrana.language", language.value);
}

/** The text for the interface language. European Portuguese may be left out where it is the Brazilian text. */
export function tr(zh: string, en: string, br: string, pt: string = br): string {
  return [zh, en, br, pt][languageIndex()] as string;
}

/** The ending of an English or Portuguese noun after a number: one "episode", two "episodes". */
export const pluralEnding = (count: number): string => (count === 1 ? "" : "s");

/** The label of a tab; any other key is returned as it is. */
export function tkey(key: string): string {
  return Object.hasOwn(translations, key) ? (translations[key]?.[languageIndex()] ?? key) : key;
}

export const pageLanguage = (): string => current().page;
export const numberLocale = (): string => current().numbers;
export const legalLanguage = (): string => current().legal;
