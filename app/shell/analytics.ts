import { api } from "./api";
import { accountPort } from "./connections";
import { reportProblem } from "./problems";
import { shell } from "./state";
import { id } from "./text";

interface AnalyticsEvent {
  eventID: string;
  type: string;
  occurredAt: string;
  resourceID: string | null;
  surface: string | null;
  metadata: Record<string, unknown>;
}

const FLUSH_AT = 20;
const BATCH = 50;
const FLUSH_DELAY_MS = 1000;
const FOLLOW_UP_DELAY_MS = 250;

let analyticsQueue: AnalyticsEvent[] = [];
let analyticsTimer: ReturnType<typeof setTimeout> | undefined;
let flushDueAt = Number.POSITIVE_INFINITY;
const analyticsImpressions = new Set<string>();

const canSend = (): boolean => shell.session !== undefined && accountPort.hasSecureToken();

function cancelFlush(): void {
  clearTimeout(analyticsTimer);
  flushDueAt = Number.POSITIVE_INFINITY;
}

/** Sends after the delay, unless a flush is due sooner. */
function scheduleFlush(delay: number): void {
  const dueAt = Date.now() + delay;
  if (dueAt >= flushDueAt) return;
  cancelFlush();
  flushDueAt = dueAt;
  analyticsTimer = setTimeout(() => {
    flushAnalytics().catch(reportProblem);
  }, delay);
}

/** Records one usage event of a signed-in learner. Never disturbs what the learner does. */
export function trackAnalytics(
  type: string,
  resourceID?: string,
  surface?: string,
  metadata?: Record<string, unknown>,
): void {
  if (!canSend()) return;
  analyticsQueue.push({
    eventID: id(),
    type,
    occurredAt: new Date().toISOString(),
    resourceID: resourceID ?? null,
    surface: surface ?? null,
    metadata: metadata ?? {},
  });
  if (analyticsQueue.length >= FLUSH_AT) flushAnalytics().catch(reportProblem);
  else scheduleFlush(FLUSH_DELAY_MS);
}

/** Records that a resource was seen, once per surface and page life. */
export function trackImpression(resourceID: string, surface: string): void {
  const key = `${surface}:${resourceID}`;
  if (analyticsImpressions.has(key)) return;
  analyticsImpressions.add(key);
  trackAnalytics("content_impression", resourceID, surface);
}

/** Sends the next batch. A batch leaves the queue before it is sent, so no event goes out twice. */
async function flushAnalytics(): Promise<void> {
  cancelFlush();
  if (analyticsQueue.length === 0 || !canSend()) return;
  const events = analyticsQueue.splice(0, BATCH);
  const { platform, appVersion } = accountPort.device();
  try {
    await api("api/native/analytics/events", {
      method: "POST",
      auth: true,
      body: { events, platform, appVersion },
    });
  } catch {
    // Usage events are not worth a retry or a message.
  }
  if (analyticsQueue.length > 0) scheduleFlush(FOLLOW_UP_DELAY_MS);
}

/** Forgets everything recorded for the account that signs out. */
export function resetAnalytics(): void {
  cancelFlush();
  analyticsQueue = [];
  analyticsImpressions.clear();
}
