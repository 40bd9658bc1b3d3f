/*
 * Settles which episode is to play, in which language and from what second, before the running
 * session is replaced. `settleStart` takes the episode as known in memory, fetches fresh links for
 * an online start, then checks language, resume entry and format in turn. It ends in one of three
 * ways: a `SettledStart`, undefined when the start was overtaken, or a thrown `Refusal` whose
 * message is meant for the learner. `player.requestID` is the shared state that makes an older
 * start notice a newer one after the wait for the links.
 */
import { isReviewer } from "../account/session-state";
import { account } from "../account/state";
import { isMediaLanguage, mediaLanguageForItem } from "../media/languages";
import { media } from "../media/state";
import { mediaEpisodeForLanguage } from "../media/subtitle-choice";
import { type AccountContext, currentAccountContext } from "../shell/account-context";
import { trackAnalytics } from "../shell/analytics";
import { failureText } from "../shell/failure-text";
import { tr } from "../shell/i18n";
import { shell } from "../shell/state";
import { refreshPlaybackSelection } from "./playback-access";
import { mediaPlaybackSelection, playbackSelectionHasFreshAccess } from "./playback-selection";
import { downloadsPort, reviewPort } from "./ports";
import {
  formatIsSupported,
  lacksLanguage,
  lookupArea,
  requestedLanguage,
  resumeMatches,
  type StartSurroundings,
  startPosition,
  wantedLanguage,
} from "./start-plan";
import { player } from "./state";
import type { PlayableSelection, PlayEpisodeOptions, PlayerSession } from "./types";

/**
 * Functions, so that the words are in the language that is set when the refusal is thrown.
 */
const refusals = {
  reviewEnded: () =>
    tr(
      "审核预览权限已失效，请重新打开审核内容。",
      "Review access expired. Reopen the review content.",
      "O acesso de revisão expirou. Volte a abrir o conteúdo.",
    ),
  noFreshLink: () =>
    tr(
      "播放地址更新失败，请检查网络后重试。",
      "The playback link could not be refreshed. Check your connection and try again.",
      "Não foi possível atualizar a ligação. Verifique a rede e tente novamente.",
    ),
  unavailable: () =>
    tr(
      "该内容已更新或暂时不可用，请返回后重试。",
      "This content changed or is temporarily unavailable. Go back and try again.",
      "Este conteúdo foi alterado ou está temporariamente indisponível. Volte e tente novamente.",
    ),
  noSuchLanguage: () =>
    tr(
      "这个专区暂时没有可用版本。",
      "No version is available in this language.",
      "Não existe uma versão disponível neste idioma.",
    ),
  format: () =>
    tr(
      "此视频格式不受支持，请上传 MP4、MOV 或 M4V。",
      "This video format is not supported. Upload MP4, MOV, or M4V.",
      "Este formato não é suportado. Carregue MP4, MOV ou M4V.",
    ),
};

/** A start that can't go on, with what the learner is told. */
export class Refusal extends Error {}

/** A choice in the episode picker counts only while nothing newer was chosen. */
export function intentHolds({
  episodePickerSession,
  episodePickerIntentIsCurrent,
}: PlayEpisodeOptions): boolean {
  // A start that names no picker session skips this test, and one without a callback holds by
  // default.
  if (episodePickerSession && episodePickerSession !== player.session) return false;
  return episodePickerIntentIsCurrent?.() ?? true;
}

/**
 * The capability is checked for undefined before it is compared, as two missing values would
 * otherwise count as equal. The account context must be present for the same kind of reason: a
 * preview without one is refused.
 */
function previewIsTrusted({ reviewCapability, reviewContext }: PlayEpisodeOptions): boolean {
  return (
    reviewCapability !== undefined &&
    reviewCapability === reviewPort.capability() &&
    reviewContext !== undefined &&
    currentAccountContext(reviewContext) &&
    isReviewer() &&
    reviewPort.isOpen()
  );
}

/** Everything that is settled before the former session gives way. */
export interface SettledStart {
  /**
   * Already in the chosen language. For a review its cover URLs are empty.
   */
  selection: PlayableSelection;
  isReview: boolean;
  lookupEnteredArea: PlayerSession["lookupEnteredArea"];
  startTime: number;
}

/** An episode as its button names it: by its ID, else by its place in the variant. */
interface RequestedEpisode {
  mediaID: string;
  index: number | string;
  variantID: string | undefined;
  episodeID: string | undefined;
}

/** Settles what is to play. Nothing when somebody else took over meanwhile; a `Refusal` has words for the learner. */
export async function settleStart(
  requested: RequestedEpisode,
  options: PlayEpisodeOptions,
  context: AccountContext,
): Promise<SettledStart | undefined> {
  const isReview = options.reviewSelection !== undefined;
  if (isReview && !previewIsTrusted(options)) throw new Refusal(refusals.reviewEnded());
  // A history entry opened under an account context that is no longer current ends the start
  // without a message. A review ignores resume entries at this point.
  const resumeContext = isReview ? undefined : options.historyResume?.context;
  if (resumeContext && !currentAccountContext(resumeContext)) return undefined;

  // Raised only after the checks above, so a start that fails them doesn't overtake one that is
  // still waiting.
  player.requestID += 1;
  const request = player.requestID;
  // Asked again after the wait. If start 5 is fetching links and another press raises the counter
  // to 6, start 5 finds 5 !== 6 and gives up.
  const isCurrent = () =>
    request === player.requestID && currentAccountContext(context) && intentHolds(options);

  // May be undefined. An online start can still find the episode by its IDs; for a review or a
  // download it means a refusal further down.
  const known = knownSelection(requested, options);
  const around = surroundings(known, isReview);
  // The page, the filter and the tab are read before the wait, so they describe the place where
  // the learner pressed, even if they have moved on by the time the links arrive.
  const lookupEnteredArea = lookupArea(options, around);
  const language = requestedLanguage(options, around);

  const isOnline = !isReview && !options.offlineRecord;
  const granted = isOnline ? await freshSelection(requested, known, isCurrent) : known;
  // Has to come before the test of `granted`: an overtaken start also yields undefined and would
  // otherwise show a refusal in the middle of somebody else's start.
  if (isOnline && !isCurrent()) return undefined;
  if (!granted) throw new Refusal(refusals.unavailable());
  // A review skips the refresh but still needs fresh access; only a download does without.
  if (!options.offlineRecord && !playbackSelectionHasFreshAccess(granted)) {
    throw new Refusal(refusals.noFreshLink());
  }
  // Asks the refreshed item and not the known one, since its languages are the ones that can be
  // played now.
  const wanted = wantedLanguage(granted.item, language, options, around);
  if (lacksLanguage(granted.item, wanted)) throw new Refusal(refusals.noSuchLanguage());

  const selection = inLanguage(isReview ? withoutCovers(granted) : granted, wanted, options);
  if (!resumeMatches(options, selection)) throw new Refusal(refusals.unavailable());
  // Recorded before the format is checked, so a start refused for its format is counted as well.
  // Reviews are not counted.
  if (!isReview) recordPlay(selection);
  if (!formatIsSupported(selection.episode)) throw new Refusal(refusals.format());
  // Review and offline starts never passed the check after the refresh, so a picker choice that
  // was overtaken is caught here for them.
  if (!intentHolds(options)) return undefined;
  // A review gets an empty history, so the account's own watching doesn't move its start.
  const startTime = startPosition(options, selection, isReview ? [] : account.history);
  return { selection, isReview, lookupEnteredArea, startTime };
}

/** The episode as the review center, the download or the catalog in memory has it. */
function knownSelection(
  { mediaID, index, variantID, episodeID }: RequestedEpisode,
  { reviewSelection, offlineRecord }: PlayEpisodeOptions,
): PlayableSelection | undefined {
  if (reviewSelection) return reviewSelection;
  if (offlineRecord) return downloadsPort.selection(offlineRecord);
  return mediaPlaybackSelection(mediaID, index, variantID, episodeID);
}

function surroundings(selection: PlayableSelection | undefined, isReview: boolean): StartSurroundings {
  const page = media.activeMediaPage;
  return {
    selection,
    isReview,
    page: page && page.variantID === selection?.item.id ? page : undefined,
    filter: media.mediaAccent ?? "",
    isMediaTab: shell.tab === "video" || shell.tab === "podcast",
  };
}

/** The same episode with fresh links; also one that the catalog in memory doesn't have yet. */
async function freshSelection(
  { mediaID, index, variantID, episodeID }: RequestedEpisode,
  known: PlayableSelection | undefined,
  isCurrent: () => boolean,
): Promise<PlayableSelection | undefined> {
  // Prefers the ID of the item already found, then the variant, then the media. For the episode it
  // is the other way round: an ID named by the button wins over the one in memory.
  const resourceID = known?.item.id ?? variantID ?? mediaID;
  const wantedEpisode = episodeID ?? known?.episode.id;
  try {
    return await refreshPlaybackSelection(resourceID, mediaID, index, wantedEpisode, isCurrent);
  } catch (error) {
    // The error of an overtaken start is dropped, because its message would appear over whatever
    // plays now.
    if (!isCurrent()) return undefined;
    throw new Refusal(failureText(error) || refusals.noFreshLink());
  }
}

function recordPlay({ item, episode }: PlayableSelection): void {
  trackAnalytics("video_play", item.id, "media_player", { kind: item.kind, episodeID: episode.id });
}

function inLanguage(
  selection: PlayableSelection,
  wanted: string | undefined,
  { offlineRecord }: PlayEpisodeOptions,
): PlayableSelection {
  const preferredMediaLanguage = mediaLanguageForItem(selection.item, wanted);
  // A copy, so that the language of this start isn't written into the item that the caller's
  // selection holds.
  const item = { ...selection.item, preferredMediaLanguage };
  const episode = mediaEpisodeForLanguage(selection.episode, item, preferredMediaLanguage);
  if (offlineRecord) {
    // A download knows which file its sentences came from.
    const stored = selection.episode.subtitleSourceLanguage;
    // Read from the episode before the language was applied. A stored value that isn't a media
    // language becomes undefined and isn't passed on.
    episode.subtitleSourceLanguage = isMediaLanguage(stored) ? stored : undefined;
  }
  return { ...selection, item, episode };
}

/** Artwork under review must not enter the shared caches of covers. */
const withoutCovers = (selection: PlayableSelection): PlayableSelection => ({
  ...selection,
  series: { ...selection.series, coverURL: "" },
  item: { ...selection.item, coverURL: "" },
});
