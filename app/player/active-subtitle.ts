import { $, setMarkup } from "../shell/dom";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { playerShowsChinese, playerShowsPortuguese } from "./preferences";
import { player } from "./state";
import { interactiveSubtitleHTML } from "./subtitle-words";
import type { SubtitleCue } from "./webvtt";

/** Longer sentences are set smaller, so that they need no scrolling. */
const LONG_LINE = 90;

export const translationPending = (): string =>
  tr("中文翻译生成中…", "Chinese translation is being prepared…", "A tradução chinesa está a ser preparada…");

/** The two lines of a cue as far as the learner wants to see them. */
function subtitleLines(cue: SubtitleCue): { learning: string; chinese: string } {
  return {
    learning: playerShowsPortuguese() ? cue.portuguese : "",
    chinese: playerShowsChinese() ? cue.chinese : "",
  };
}

function showCaption(cue: SubtitleCue | undefined): void {
  const caption = $("#player-landscape-caption");
  if (!caption) return;
  const { learning, chinese } = cue ? subtitleLines(cue) : { learning: "", chinese: "" };
  caption.className = `player-landscape-caption subtitle-size-${player.session?.subtitleFontSize ?? "medium"}`;
  caption.classList.toggle("visible", learning !== "" || chinese !== "");
  setMarkup(
    caption,
    html`${learning !== "" && html`<strong>${learning}</strong>`}${chinese !== "" && html`<small>${chinese}</small>`}`,
  );
}

function activeLine(cue: SubtitleCue): Markup {
  return html`${
    playerShowsPortuguese() &&
    html`<div class="interactive-subtitle active-line ${cue.portuguese.length > LONG_LINE && "long"}">${interactiveSubtitleHTML(cue.portuguese)}</div>`
  }${playerShowsChinese() && html`<p class="active-translation">${cue.chinese || translationPending()}</p>`}`;
}

/** Shows a cue, or none, under the video and over it in landscape. */
export function updatePlayerActiveSubtitle(cue: SubtitleCue | undefined): void {
  showCaption(cue);
  const line = $("#player-active-subtitle");
  const session = player.session;
  if (!line || !session) return;
  // A new sentence begins at its first line, however far the last one was scrolled.
  line.scrollTop = 0;
  setMarkup(line, cue ? activeLine(cue) : html`<p class="active-message">${session.subtitleMessage}</p>`);
}
