import { normalizedAccountEmail } from "../account/account-keys";
import { isReviewer } from "../account/session-state";
import { account } from "../account/state";
import { isMediaLanguage, mediaLanguageForItem } from "../media/languages";
import { media } from "../media/state";
import { mediaEpisodeForLanguage } from "../media/subtitle-choice";
import { type AccountContext, accountContext, currentAccountContext } from "../shell/account-context";
import { trackAnalytics } from "../shell/analytics";
import { tr } from "../shell/i18n";
import { openModal } from "../shell/modal";
import { shell } from "../shell/state";
import { showToast } from "../shell/toast";
import { schedulePlayerControlsHide, updatePlayerChrome } from "./chrome";
import { nativePlayer } from "./native-player";
import { abortPlayerNativeHandoff, startNativePlaybackForSession } from "./native-start";
import { newPlayerSession } from "./new-session";
import { refreshPlaybackSelection } from "./playback-access";
import { mediaPlaybackSelection, playbackSelectionHasFreshAccess } from "./playback-selection";
import { playerPageHTML } from "./player-page";
import { downloadsPort, reviewPort, savedSentencesPort, wordListPort } from "./ports";
import { PROGRESS_EVERY_MS, updatePlayerProgress } from "./progress";
import { installPlayerHoldGesture } from "./rate";
import { handlePlayerViewportResize, LANDSCAPE_CLASSES, playerStage, setPlayerLandscape } from "./stage";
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
import { markPlayerActive, stopPlayerSession } from "./stop";
import { loadPlayerSubtitles } from "./subtitle-loader";
import type { PlayableSelection, PlayEpisodeOptions, PlayerSession } from "./types";
import { renderPlayerSubtitleWorkspace } from "./workspace";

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

/** A start that can't go on, with what the learner is told. Without a message somebody else took over. */
class Refusal extends Error {}

/** A choice in the episode picker counts only while nothing newer was chosen. */
function intentHolds({ episodePickerSession, episodePickerIntentIsCurrent }: PlayEpisodeOptions): boolean {
  if (episodePickerSession && episodePickerSession !== player.session) return false;
  return episodePickerIntentIsCurrent?.() ?? true;
}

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
interface Plan {
  selection: PlayableSelection;
  isReview: boolean;
  lookupEnteredArea: PlayerSession["lookupEnteredArea"];
  startTime: number;
}

/**
 * Plays an episode. Nothing changes on the screen until the server has granted fresh links; a newer start,
 * another page or another account makes this one end quietly.
 */
export async function playEpisode(
  mediaID: string,
  index: number | string,
  variantID?: string,
  episodeID?: string,
  options: PlayEpisodeOptions = {},
): Promise<PlayerSession | undefined> {
  if (!intentHolds(options)) return undefined;
  savedSentencesPort.stopAudio();
  const context = accountContext();
  try {
    const plan = await planStart({ mediaID, index, variantID, episodeID }, options, context);
    return plan && beginSession(plan, options, context);
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    showToast(error.message);
    return undefined;
  }
}

interface Requested {
  mediaID: string;
  index: number | string;
  variantID: string | undefined;
  episodeID: string | undefined;
}

async function planStart(
  requested: Requested,
  options: PlayEpisodeOptions,
  context: AccountContext,
): Promise<Plan | undefined> {
  const { mediaID, index, variantID, episodeID } = requested;
  const isReview = options.reviewSelection !== undefined;
  if (isReview && !previewIsTrusted(options)) throw new Refusal(refusals.reviewEnded());
  if (!isReview && options.historyResume && !currentAccountContext(options.historyResume.context))
    return undefined;

  player.requestID += 1;
  const request = player.requestID;
  const isCurrent = () =>
    request === player.requestID && currentAccountContext(context) && intentHolds(options);

  let selection: PlayableSelection | undefined =
    options.reviewSelection ??
    (options.offlineRecord
      ? downloadsPort.selection(options.offlineRecord)
      : mediaPlaybackSelection(mediaID, index, variantID, episodeID));
  const page = media.activeMediaPage;
  const around: StartSurroundings = {
    selection,
    isReview,
    page: page && page.variantID === selection?.item.id ? page : undefined,
    filter: media.mediaAccent ?? "",
    isMediaTab: shell.tab === "video" || shell.tab === "podcast",
  };
  const lookupEnteredArea = lookupArea(options, around);
  const language = requestedLanguage(options, around);

  if (!isReview && !options.offlineRecord) {
    const resourceID = selection?.item.id ?? variantID ?? mediaID;
    try {
      selection = await refreshPlaybackSelection(
        resourceID,
        mediaID,
        index,
        episodeID ?? selection?.episode.id,
        isCurrent,
      );
    } catch (error) {
      if (!isCurrent()) return undefined;
      throw new Refusal((error as Error).message || refusals.noFreshLink());
    }
    if (!isCurrent()) return undefined;
  }
  if (!selection) throw new Refusal(refusals.unavailable());
  if (!options.offlineRecord && !playbackSelectionHasFreshAccess(selection))
    throw new Refusal(refusals.noFreshLink());

  const wanted = wantedLanguage(selection.item, language, options, around);
  if (lacksLanguage(selection.item, wanted)) throw new Refusal(refusals.noSuchLanguage());
  selection = inLanguage(selection, wanted, options);
  if (isReview) selection = withoutCovers(selection);
  if (!resumeMatches(options, selection)) throw new Refusal(refusals.unavailable());
  const { item, episode } = selection;
  if (!isReview)
    trackAnalytics("video_play", item.id, "media_player", { kind: item.kind, episodeID: episode.id });
  if (!formatIsSupported(episode)) throw new Refusal(refusals.format());
  if (!intentHolds(options)) return undefined;
  const startTime = startPosition(options, selection, isReview ? [] : account.history);
  return { selection, isReview, lookupEnteredArea, startTime };
}

function inLanguage(
  selection: PlayableSelection,
  wanted: string | undefined,
  { offlineRecord }: PlayEpisodeOptions,
): PlayableSelection {
  const preferredMediaLanguage = mediaLanguageForItem(selection.item, wanted);
  const item = { ...selection.item, preferredMediaLanguage };
  const episode = mediaEpisodeForLanguage(selection.episode, item, preferredMediaLanguage);
  if (offlineRecord) {
    // A download knows which file its sentences came from.
    const stored = selection.episode.subtitleSourceLanguage;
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

/** Replaces the former session. From here on nothing waits, so that two starts can't mix. */
function beginSession(
  { selection, isReview, lookupEnteredArea, startTime }: Plan,
  options: PlayEpisodeOptions,
  context: AccountContext,
): PlayerSession {
  const handoff = options.episodePickerSession !== undefined && nativePlayer !== undefined;
  const staysLandscape = Boolean(options.episodePickerSession?.landscape && options.landscape);
  stopPlayerSession({ handoffNativeVideo: handoff });

  const session = newPlayerSession(selection, options, {
    isReview,
    lookupEnteredArea,
    startTime,
    handoff,
    landscape: staysLandscape,
    accountGeneration: context.generation,
    accountEmail: normalizedAccountEmail(context.session?.email),
  });
  player.session = session;
  downloadsPort.playing(options.offlineRecord);
  wordListPort.prefetchWords();
  markPlayerActive(true);
  openModal(
    playerPageHTML(selection),
    ["player-page", ...(staysLandscape ? LANDSCAPE_CLASSES : [])].join(" "),
  );
  renderPlayerSubtitleWorkspace();
  requestAnimationFrame(() => startFirst(session, startTime, options, context));
  return session;
}

/** The page is laid out: the stage has its place, and the media can take it. */
function startFirst(
  session: PlayerSession,
  startTime: number,
  options: PlayEpisodeOptions,
  context: AccountContext,
): void {
  const stage = playerStage();
  let started = false;
  if (stage && session === player.session && currentAccountContext(context)) {
    try {
      started = startNativePlaybackForSession(session, startTime);
    } catch (error) {
      session.loading = false;
      session.error =
        (error as Error).message ||
        tr(
          "播放启动失败，请重试。",
          "Playback could not start. Try again.",
          "Não foi possível iniciar. Tente novamente.",
        );
      updatePlayerChrome();
    }
  }
  if (!stage || !started) {
    abortPlayerNativeHandoff(session);
    return;
  }
  session.nativeHandoffPending = false;
  installPlayerHoldGesture(stage, session);
  if (typeof ResizeObserver === "function") {
    session.frameResizeObserver = new ResizeObserver(handlePlayerViewportResize);
    session.frameResizeObserver.observe(stage);
  }
  if (options.landscape && !session.isAudio) setPlayerLandscape(true);
  if (!nativePlayer) session.timer = setInterval(updatePlayerProgress, PROGRESS_EVERY_MS);
  schedulePlayerControlsHide();
  loadPlayerSubtitles();
}
