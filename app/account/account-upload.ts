/*
 * Keeps the learner's record on this device in step with the server. A run fetches the server's
 * state, gives it to the current engine, moves to the engine under the account's own key, shows
 * the result and then sends queued changes one request at a time. Edits start it through a timer,
 * other callers directly, and both share one running promise. After each answer the run checks
 * that account and engine are still the same, because either may have been replaced while it
 * waited.
 */
import { accountContext, currentAccountContext } from "../shell/account-context";
import { api } from "../shell/api";
import { tr } from "../shell/i18n";
import { shell } from "../shell/state";
import { readText, removeStored, storeQuietly } from "../shell/storage";
import { showToast } from "../shell/toast";
import { normalizedAccountEmail, SYNC_OWNERS, syncCacheKey } from "./account-keys";
import {
  accountOwners,
  applySynchronizedAccountState,
  currentEngine,
  isApplyingRemote,
  isStored,
  loadAccountLocalState,
  openEngine,
  useEngine,
} from "./account-state";
import * as AccountSync from "./document";
import { wordsPort } from "./ports";
import { hasSecureToken, storeSession } from "./session-state";
import { type Engine, SYNC_ACCOUNT_MISMATCH } from "./sync-engine";

const PATH = "api/native/account-state";
const MINIMUM_INTERVAL_MS = 45_000;
/**
 * The most PUT requests one run sends. If changes are left after the twelfth, the run ends and
 * another is scheduled after CONTINUE_MS.
 */
const ROUNDS = 12;
const CONTINUE_MS = 1000;
const RETRY_MS = 15_000;

let running: Promise<boolean> | undefined;
let accountStateUploadTimer: ReturnType<typeof setTimeout> | undefined;
let accountStateLastSyncAt = 0;
let profileConflictListener = (): void => {};

/** Sets what happens when the server kept another profile than the one edited here. */
export function onProfileConflict(listener: () => void): void {
  profileConflictListener = listener;
}

/** A running synchronization belongs to the account that leaves: it ends without effect. */
export function resetSynchronization(): void {
  clearTimeout(accountStateUploadTimer);
  accountStateUploadTimer = undefined;
  accountStateLastSyncAt = 0;
  running = undefined;
}

/** Sends the learner's changes after the delay; further changes start it anew. */
export function scheduleAccountStateUpload(delay = 1600): void {
  if (isApplyingRemote() || !shell.session || !hasSecureToken()) return;
  // The context is captured now and compared when the timer fires, so a delay that outlives a
  // change of account sends nothing.
  const context = accountContext();
  clearTimeout(accountStateUploadTimer);
  accountStateUploadTimer = setTimeout(
    () => {
      accountStateUploadTimer = undefined;
      if (currentAccountContext(context)) synchronizeAccountState(true);
    },
    Math.max(delay, 0),
  );
}

/**
 * The engine under the account's own key, with every change that was queued on this device while only the
 * e-mail was known. That queue is removed once the account's record holds all of it.
 */
function canonicalEngine(engine: Engine, remote: AccountSync.AccountStateDocument, email: string): Engine {
  const { accountID } = engine.record;
  const canonicalKey = syncCacheKey(accountID);
  const pendingKey = syncCacheKey(null, email);
  // Three cases follow. An engine already under the account's key only looks for a leftover e-mail
  // queue. An e-mail engine with no stored account record just changes its key. If both exist, the
  // account's record is opened, given the same server state, and the e-mail queue is merged into
  // it.
  const pending = engine.key === canonicalKey ? openPending(pendingKey, remote) : engine;
  if (!pending) return engine;
  let canonical = engine;
  if (pending === engine && !readText(canonicalKey)) {
    engine.rekey(canonicalKey);
  } else {
    if (pending === engine) {
      canonical = openEngine(canonicalKey, accountID);
      canonical.receive(remote);
    }
    canonical.mergeProvenPending(pending);
  }
  const isDeferred = canonical.record.deferredQueues.includes(pendingKey);
  // A full store may have refused the merged record, and a deferred queue is still referred to by
  // it; in both cases the pending key has to stay, or its changes could be lost.
  if (!isDeferred && isStored(canonical)) removeStored(pendingKey);
  return canonical;
}

function openPending(key: string, remote: unknown): Engine | undefined {
  if (!readText(key)) return undefined;
  const pending = openEngine(key, null);
  try {
    pending.receive(remote);
    return pending;
  } catch {
    // The e-mail belonged to another account then; its queue is none of this account's.
    return undefined;
  }
}

function rememberAccount(accountID: string, email: string): void {
  if (shell.session && shell.session.accountID !== accountID) {
    shell.session.accountID = accountID;
    storeSession();
    wordsPort.accountIdentified();
  }
  const owners = accountOwners();
  if (owners[email] !== accountID) storeQuietly(SYNC_OWNERS, { ...owners, [email]: accountID });
}

function tellConflicts(conflicts: readonly string[]): void {
  if (conflicts.length === 0) return;
  if (conflicts.some((path) => path.startsWith("/profile/"))) profileConflictListener();
  showToast(
    tr(
      "其他设备已有较新的修改，已采用云端版本。需要时可重新编辑。",
      "A newer change exists on another device. The cloud version was kept; you can edit it again.",
      "Há uma alteração mais recente em outro aparelho. A versão da nuvem foi mantida; você pode editar de novo.",
      "Há uma alteração mais recente noutro dispositivo. A versão da nuvem foi mantida; pode voltar a editar.",
    ),
  );
}

async function synchronize(email: string): Promise<boolean> {
  const context = accountContext();
  let engine = currentEngine();
  // Reads the variable at the time of the call, so once the run has switched to the canonical
  // engine and registered it through useEngine, the check compares with that one.
  const isCurrent = () => currentAccountContext(context) && currentEngine() === engine;
  try {
    const answer = await api<{ state?: AccountSync.AccountStateDocument }>(PATH, { auth: true });
    if (!engine || !isCurrent()) return false;
    const remote = (answer?.state ?? answer) as AccountSync.AccountStateDocument & { accountID: unknown };
    const expected = shell.session?.accountID;
    // Compared before receive, so a state with a different ID is refused before it reaches the
    // engine. A session without a valid ID skips this and learns the ID in rememberAccount.
    if (AccountSync.accountID(expected) && expected !== remote?.accountID) {
      throw new Error(SYNC_ACCOUNT_MISMATCH);
    }
    engine.receive(remote);
    engine = canonicalEngine(engine, remote, email);
    useEngine(engine);
    rememberAccount(String(engine.record.accountID), email);
    applySynchronizedAccountState();
    for (let round = 0; round < ROUNDS; round += 1) {
      const body = engine.request();
      if (!body) break;
      const receipt = await api(PATH, { method: "PUT", auth: true, body });
      if (!isCurrent()) return false;
      const { conflicts } = engine.acknowledge(receipt);
      applySynchronizedAccountState();
      tellConflicts(conflicts);
    }
    if (engine.dirty()) scheduleAccountStateUpload(CONTINUE_MS);
    return true;
  } catch (error) {
    if (!isCurrent()) return false;
    // With nothing left to send, a failure stays silent and no retry is scheduled. With unsent
    // changes the next try comes after 15 seconds, whatever the error was.
    if (engine?.dirty()) {
      if (error instanceof Error && error.message.startsWith("SYNC_")) {
        showToast(
          tr(
            "同步暂未完成，改动已保存在本机。",
            "Sync is not complete. Changes are saved on this device.",
            "A sincronização não terminou. As alterações estão salvas neste aparelho.",
            "A sincronização não terminou. As alterações estão guardadas neste dispositivo.",
          ),
        );
      }
      scheduleAccountStateUpload(RETRY_MS);
    }
    return false;
  }
}

/**
 * Brings this device and the server in step: one run at a time, and unless forced not more often than every
 * 45 seconds. Answers whether a run was completed.
 */
export function synchronizeAccountState(force = false): Promise<boolean> {
  if (!shell.session || !hasSecureToken()) return Promise.resolve(false);
  loadAccountLocalState(shell.session.email);
  if (running) return running;
  if (!force && Date.now() - accountStateLastSyncAt < MINIMUM_INTERVAL_MS) return Promise.resolve(false);
  // Stamped at the start, so a failed run also counts toward the interval. A run begun at second
  // 10 holds off unforced calls until second 55.
  accountStateLastSyncAt = Date.now();
  const run = synchronize(normalizedAccountEmail(shell.session.email)).finally(() => {
    // After resetSynchronization, running may already hold the next account's run, which a late
    // finish of this one must not clear.
    if (running === run) running = undefined;
  });
  running = run;
  return run;
}
