/*
 * Takes batches of usage events from signed-in accounts. A batch is checked as a whole before
 * anything is stored, then its events are appended with the sender's account ID, and the list is
 * cut to its newest entries.
 */
import type { Platform } from "./platform";
import { readRecord, refuse } from "./replies";

const BATCH_LIMIT = 50;
const KEPT_EVENTS = 2000;

/** Usage events of signed-in learners; the newest are kept with the data. */
export function registerAnalytics({ app, store, requireSession }: Platform): void {
  const section = store.section<{ events: object[] }>("analytics", { events: [] });

  app.post("/api/native/analytics/events", async (c) => {
    const account = requireSession(c);
    const { events, platform, appVersion } = await readRecord(c);
    // One malformed event refuses the whole batch; an empty list passes and stores nothing.
    if (!Array.isArray(events) || events.length > BATCH_LIMIT || !events.every(isEvent))
      refuse(400, `Send a list of up to ${BATCH_LIMIT} events`);
    // Copies named fields only, so extra ones are dropped and the account ID comes from the
    // session.
    for (const { eventID, type, occurredAt, resourceID, surface, metadata } of events)
      section.events.push({
        ...{ eventID, type, occurredAt, resourceID, surface, metadata },
        ...{ platform, appVersion, accountID: account.id },
      });
    // With 1,990 kept and 50 added, the oldest 40 go.
    section.events = section.events.slice(-KEPT_EVENTS);
    return c.body(null, 204);
  });
}

function isEvent(value: unknown): value is Record<string, unknown> {
  const event = value as Record<string, unknown> | null;
  return typeof event === "object" && typeof event?.eventID === "string" && typeof event.type === "string";
}
