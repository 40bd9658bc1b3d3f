/*
 * Lets an account read its learner document and send changes to it, with the session deciding
 * whose document that is. The merging itself happens in applyMutation; the routes find the state,
 * pass on the conflicts and turn an unreadable mutation into a 400.
 */
import {
  applyMutation,
  InvalidMutation,
  newAccountState,
  type StoredAccountState,
  serverState,
} from "./account-state-document";
import type { Platform } from "./platform";
import { readRecord, refuse } from "./replies";

/** The learner's document: favorites, history, study memory and profile, shared by the account's devices. */
export function registerAccountState({ app, store, accounts, requireSession }: Platform): void {
  const section = store.section<{ states: Record<string, StoredAccountState> }>("accountStates", {
    states: {},
  });
  accounts.onDelete(({ id }) => {
    delete section.states[id];
  });
  const stateOf = (accountID: string) => section.states[accountID] ?? newAccountState();

  app.get("/api/native/account-state", (c) => {
    const { id } = requireSession(c);
    return c.json(serverState(id, stateOf(id)));
  });

  app.put("/api/native/account-state", async (c) => {
    const { id } = requireSession(c);
    const stored = stateOf(id);
    // Goes into the section before the body is awaited, because applyMutation changes this object
    // in place: a first state would otherwise be lost, and a second request arriving meanwhile
    // would start its own.
    section.states[id] = stored;
    try {
      const conflicts = applyMutation(stored, await readRecord(c));
      return c.json({ success: true, conflicts, state: serverState(id, stored) });
    } catch (error) {
      if (error instanceof InvalidMutation) refuse(400, `This change can't be read: ${error.message}`);
      throw error;
    }
  });
}
