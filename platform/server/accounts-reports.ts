/*
 * Takes reports from signed-in learners, checks them and appends them to a list in the store,
 * which contentReports opens. Each report carries the reporter's account ID, and deleting that
 * account drops its reports.
 */
import type { Platform } from "./platform";
import { readRecord, refuse, textOf } from "./replies";

export interface ContentReport {
  resourceID: string;
  reason: string;
  details: string;
  accountID: string;
  reportedAt: string;
}

const REASONS = ["spam", "harassment", "sexual", "violent", "illegal", "copyright", "misleading", "other"];
const DETAILS_LENGTH = 1000;

export function contentReports(store: Platform["store"]): { items: ContentReport[] } {
  return store.section<{ items: ContentReport[] }>("contentReports", { items: [] });
}

/** What learners report about shared media, for the reviewers. */
export function registerContentReports({ app, store, clock, accounts, requireSession }: Platform): void {
  const section = contentReports(store);
  accounts.onDelete(({ id }) => {
    // The filtered array replaces the one on section. The route reads section.items anew at each
    // push, so it must not hold on to an earlier array.
    section.items = section.items.filter((report) => report.accountID !== id);
  });

  app.post("/api/native/content-reports", async (c) => {
    const account = requireSession(c);
    const body = await readRecord(c);
    const [resourceID, reason, details] = ["resourceID", "reason", "details"].map((name) =>
      textOf(body, name),
    );
    if (!resourceID || !reason || !REASONS.includes(reason)) refuse(400, "Name the resource and a reason");
    // Counts UTF-16 units: 1000 pass, 1001 are refused, and an emoji usually takes two or more.
    if ((details ?? "").length > DETAILS_LENGTH) refuse(400, `Use up to ${DETAILS_LENGTH} characters`);
    const reportedAt = new Date(clock.now()).toISOString();
    section.items.push({ resourceID, reason, details: details ?? "", accountID: account.id, reportedAt });
    return c.body(null, 204);
  });
}
