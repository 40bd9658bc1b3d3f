import { LEVELS } from "../shared/constants";
import { $, $$ } from "../shell/dom";
import { html, type Markup } from "../shell/html";
import { tr } from "../shell/i18n";
import { svgIcon } from "../shell/icons";
import type { MediaItem } from "./types";

/** What the detail page shows: a variant of a series, at a level. */
export interface DetailView {
  series: MediaItem;
  /** The variants that the page offers. */
  variants: readonly MediaItem[];
  variant: MediaItem;
  level: string;
}

interface Choice {
  label: string;
  target: MediaItem;
  level: string;
  active: boolean;
}

function seasonOf(variant: MediaItem): number | undefined {
  return variant.isMultiSeason ? variant.seasonNumber : undefined;
}

/** Each level leads to a variant that has it, of the season on show where there is one. */
export function levelChoices({ variants, variant, level }: DetailView): Choice[] {
  return LEVELS.flatMap((value) => {
    const having = variants.filter((candidate) => candidate.levels.includes(value));
    const sameSeason = having.find((candidate) => candidate.seasonNumber === variant.seasonNumber);
    const target = (variant.seasonNumber !== undefined && sameSeason) || having[0];
    return target ? [{ label: value, target, level: value, active: value === level }] : [];
  });
}

function seasonLabel(season: number): string {
  return tr(`第${season}季`, `S${season}`, `T${season}`);
}

/** Each season leads to its variant of the chosen level where there is one. */
export function seasonChoices({ variants, variant, level }: DetailView): Choice[] {
  const seasons = [...new Set(variants.flatMap((candidate) => seasonOf(candidate) ?? []))].sort(
    (a, b) => a - b,
  );
  return seasons.flatMap((season) => {
    const members = variants.filter((candidate) => seasonOf(candidate) === season);
    const target = members.find((candidate) => level && candidate.levels.includes(level)) ?? members[0];
    return target
      ? [{ label: seasonLabel(season), target, level, active: seasonOf(variant) === season }]
      : [];
  });
}

/** A button that names the choice and opens the others. A single choice needs no menu. */
export function choiceMenuHTML(
  kind: "level" | "season",
  name: string,
  choices: readonly Choice[],
  seriesID: string,
): Markup | false {
  if (choices.length < 2) return false;
  const chosen = choices.find((choice) => choice.active) ?? choices[0];
  return html`<div class="media-menu">
    <button type="button" class="media-level-button" data-action="toggle-media-${kind}-menu"
      aria-haspopup="true" aria-expanded="false" aria-label="${name}: ${chosen?.label}">
      <span>${chosen?.label}</span>${svgIcon("chevronDown")}</button>
    <div class="media-popover media-${kind}-popover hidden">${choices.map(
      ({ label, target, level, active }) =>
        html`<button type="button" class="${active && "active"}" data-action="select-media-variant"
          data-series="${seriesID}" data-id="${target.id}" data-level="${level}" aria-pressed="${String(active)}">${label}</button>`,
    )}</div>
  </div>`;
}

const MENUS = ".media-popover, .media-more-menu";

export const isMediaMenuOpen = (): boolean => $$(MENUS).some((menu) => !menu.classList.contains("hidden"));

export function closeMediaMenus(): void {
  for (const menu of $$(MENUS)) menu.classList.add("hidden");
  for (const button of $$(".media-page [aria-expanded]")) button.setAttribute("aria-expanded", "false");
}

/** Shows one of the detail page's menus, or hides it. Only one is open at a time. */
export function toggleMediaMenu(button: HTMLElement, selector: string): void {
  const menu = $(selector);
  const opens = menu?.classList.contains("hidden") === true;
  closeMediaMenus();
  menu?.classList.toggle("hidden", !opens);
  button.setAttribute("aria-expanded", String(opens));
}
