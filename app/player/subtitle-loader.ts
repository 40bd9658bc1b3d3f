/*
 * Fetches the subtitle file of the playing session's episode, parses it into cues and writes the
 * outcome to that session, then redraws the subtitle area. A load takes a snapshot of the wanted
 * file and a fresh request number, and checks after awaiting that it is still the latest before it
 * writes. A link refused with 401 or 403 leads to one renewal, after which the load starts over
 * with renewal switched off. Downloads skip the network, because their cues are already in the
 * session.
 */
import { isMediaLanguage } from "../media/languages";
import type { MediaEpisode } from "../media/types";
import { ApiError } from "../shell/api";
import { failureText } from "../shell/failure-text";
import { updatePlayerChrome } from "./chrome";
import { closePlayerSentenceMenu } from "./overlays";
import { reviewPort, wordVideosPort } from "./ports";
import { renewSelection, takeSelection } from "./renewal";
import { updateNativeSentenceLoop } from "./sentence-loop";
import { clearSubtitles, subtitleTexts } from "./session-subtitles";
import { player } from "./state";
import type { PlayerSession } from "./types";
import { decodeSubtitleData, parseVtt } from "./webvtt";
import { renderPlayerSubtitleWorkspace } from "./workspace";

/** The subtitle file that an episode asks for. */
interface SubtitleFile {
  url: string | undefined;
  language: PlayerSession["loadedSubtitleSourceLanguage"];
  identity: string | undefined;
  objectKey: string | undefined;
}

/**
 * Empty strings become undefined here, so the later checks know just one form of "missing".
 */
const wantedFile = (episode: MediaEpisode): SubtitleFile => ({
  url: episode.subtitleURL || undefined,
  language: episode.subtitleSourceLanguage,
  identity: episode.subtitleSelectionIdentity || undefined,
  objectKey: episode.subtitleSelectionObjectKey || undefined,
});

/** Both known and not the same. */
const differ = (left: string | undefined, right: string | undefined) =>
  Boolean(left && right && left !== right);

/**
 * A missing identity or object key on either side doesn't count as a difference, but the language
 * must match exactly. With no cues loaded there is nothing to replace, so the answer is false.
 */
function loadedFromAnotherFile(session: PlayerSession, file: SubtitleFile): boolean {
  return (
    session.cues.length > 0 &&
    (session.loadedSubtitleSourceLanguage !== file.language ||
      differ(session.loadedSubtitleSelectionIdentity, file.identity) ||
      differ(session.loadedSubtitleSelectionObjectKey, file.objectKey))
  );
}

function rememberFile(session: PlayerSession, file: SubtitleFile): void {
  session.loadedSubtitleSourceLanguage = file.language;
  session.loadedSubtitleSelectionIdentity = file.identity;
  session.loadedSubtitleSelectionObjectKey = file.objectKey;
}

function showSubtitles(session: PlayerSession, loading: boolean, message: string): void {
  session.subtitleLoading = loading;
  session.subtitleMessage = message;
  session.subtitleFailed = false;
  updateNativeSentenceLoop(session);
  renderPlayerSubtitleWorkspace();
}

/**
 * A missing link is thrown as a 403, so it takes the same renewal path in loadFile as a link the
 * server refuses. The status check is needed because fetch resolves on HTTP errors too.
 */
async function fetchSubtitles(url: string | undefined): Promise<string> {
  if (!url) throw new ApiError(subtitleTexts.accessNotReady(), 403);
  const response = await fetch(url, { cache: "no-store", credentials: "omit" });
  if (!response.ok) throw new ApiError(`HTTP ${response.status}`, response.status);
  return decodeSubtitleData(await response.arrayBuffer());
}

/** Loads the subtitles of the session's episode. Every outcome shows in the subtitle area; nothing fails. */
export async function loadPlayerSubtitles(allowsAccessRefresh = true): Promise<void> {
  const session = player.session;
  if (!session) return;
  if (!reviewPort.sessionIsCurrent(session)) {
    reviewPort.invalidate();
    return;
  }
  const file = wantedFile(session.episode);
  if (session.offlineCacheID) {
    rememberFile(session, file);
    showSubtitles(session, false, session.cues.length ? "" : subtitleTexts.noneInDownload());
    updatePlayerChrome(true);
    return;
  }
  // Raised before the early return below, so that a load still in flight can't write its cues over
  // the "no file" message.
  session.subtitleRequestID += 1;
  const request = session.subtitleRequestID;
  const isLatest = () => session === player.session && session.subtitleRequestID === request;

  // An episode that needs access goes on without a link: fetchSubtitles then throws the 403 that
  // starts the renewal.
  if (!file.url && session.episode.subtitleSelectionStatus !== "needsAccess") {
    clearSubtitles(session);
    showSubtitles(session, false, subtitleTexts.noFile());
    return;
  }
  // Cues of another file go at once, not after the fetch. When only the link changed, the old cues
  // stay visible while the file loads again.
  if (loadedFromAnotherFile(session, file)) {
    clearSubtitles(session);
    closePlayerSentenceMenu();
    showSubtitles(session, true, subtitleTexts.preparing());
  }
  await loadFile(session, file, isLatest, allowsAccessRefresh);
}

/** Loads a file; a refused link is renewed once. */
async function loadFile(
  session: PlayerSession,
  file: SubtitleFile,
  isLatest: () => boolean,
  allowsAccessRefresh: boolean,
): Promise<void> {
  // The episode's file can change without a new request number, so the snapshot is compared as
  // well. An object key that becomes known meanwhile doesn't make the load stale.
  const isStillWanted = () => {
    const now = wantedFile(session.episode);
    return (
      isLatest() &&
      now.url === file.url &&
      now.language === file.language &&
      now.identity === file.identity &&
      !differ(now.objectKey, file.objectKey)
    );
  };
  try {
    const text = await fetchSubtitles(file.url);
    if (!isStillWanted()) return;
    // parseVtt throws on an impossible character reference. The assignment then doesn't happen,
    // and the failure is reported like one of the network.
    session.cues = parseVtt(text);
    // Must come before seedWordVideos, which reads the loaded language from the session.
    rememberFile(session, file);
    seedWordVideos(session);
    showSubtitles(session, false, session.cues.length ? "" : subtitleTexts.noCues());
    updatePlayerChrome(true);
  } catch (error) {
    if (!isStillWanted()) return;
    const refused = error instanceof ApiError && (error.status === 401 || error.status === 403);
    let failure = error;
    if (allowsAccessRefresh && refused) {
      try {
        // The nested load takes a new request number and reports its own result, so this one ends
        // here whether or not the renewal went through.
        if (await renewSubtitleAccess(session, isLatest)) await loadPlayerSubtitles(false);
        return;
      } catch (renewalError) {
        // The account's or the network's answer says more than the file's refusal.
        failure = renewalError;
      }
    }
    // Checked again because the renewal may have taken a while and another load may have begun.
    if (!isLatest()) return;
    // Set by hand, since showSubtitles would reset subtitleFailed. Cues already loaded are kept.
    session.subtitleLoading = false;
    session.subtitleMessage = `${subtitleTexts.failed()}：${failureText(failure)}`;
    session.subtitleFailed = true;
    renderPlayerSubtitleWorkspace();
  }
}

/** "Try again" in the subtitle area. */
export function retryPlayerSubtitles(): Promise<void> {
  // loadPlayerSubtitles shows its loading message only when it drops cues of another file, so a
  // retry has to show it first.
  if (player.session) showSubtitles(player.session, true, subtitleTexts.preparing());
  return loadPlayerSubtitles();
}

/** Takes fresh links without touching the media that plays. False when somebody else took over meanwhile. */
async function renewSubtitleAccess(session: PlayerSession, isLatest: () => boolean): Promise<boolean> {
  session.subtitleLoading = true;
  session.subtitleMessage = subtitleTexts.linkExpired();
  renderPlayerSubtitleWorkspace();
  const selection = await renewSelection(session);
  if (!isLatest()) return false;
  // Lands in loadFile's inner catch and replaces the original refusal as the message shown.
  if (!selection) throw new ApiError(subtitleTexts.accessUnavailable(), 404);
  takeSelection(session, selection);
  return true;
}

function seedWordVideos({
  reviewPreview,
  loadedSubtitleSourceLanguage: language,
  episode,
  cues,
}: PlayerSession) {
  if (!reviewPreview && isMediaLanguage(language)) wordVideosPort.seedEpisode(episode.id, language, cues);
}
