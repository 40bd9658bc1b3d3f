import { tr } from "../shell/i18n";

/** The name of a media language; any other value is shown as it is. */
export function mediaLanguageTitle(language: string): string {
  switch (language) {
    case "BR":
      return tr("巴葡", "Brazilian Portuguese", "Português BR");
    case "PT":
      return tr("欧葡", "European Portuguese", "Português PT");
    case "EN":
      return tr("英语", "English", "Inglês");
    case "ES":
      return tr("西语", "Spanish", "Espanhol");
    default:
      return language;
  }
}

export const seasonTitle = (season: number): string =>
  tr(`第${season}季`, `Season ${season}`, `Temporada ${season}`);

export const allLabel = (): string => tr("全部", "All", "Tudo");
