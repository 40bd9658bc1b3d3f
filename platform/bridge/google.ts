/*
 * Stands in for the system's Google sign-in with a dialog drawn over the page. A sign-in fetches
 * the accounts, waits for a choice, then requests an ID token for the chosen account. The outcome
 * reaches the page through `googleResult`: a token, an error message, or two empty texts after a
 * cancel.
 */
import type { Operations, Shell } from "./shell";

interface GoogleAccount {
  id: string;
  email: string;
  name: string;
}

/**
 * These rules live in a shadow root, so the bare element selectors don't touch the page. `all:
 * initial` stops inherited page styles at the host, and the z-index is the largest signed 32-bit
 * integer.
 */
const STYLE = `
  :host { all: initial; }
  div { position: fixed; z-index: 2147483647; top: 0; right: 0; bottom: 0; left: 0; display: flex;
    align-items: center; justify-content: center; background: rgba(0, 0, 0, 0.5); }
  section { width: min(320px, calc(100% - 48px)); padding: 20px 12px 12px; border-radius: 12px;
    background: white; color: #202124; font: 15px/1.4 system-ui, sans-serif; }
  h2 { margin: 0 12px 12px; font-size: 18px; }
  button { display: block; width: 100%; min-height: 56px; padding: 8px 12px; border: 0; border-radius: 8px;
    background: none; color: inherit; font: inherit; text-align: left; }
  button:hover { background: #f1f3f4; }
  small { display: block; color: #5f6368; }
  .cancel { min-height: 44px; text-align: right; }
`;

/** Shows the device's Google accounts and answers the chosen one, as the system's own chooser does. */
function choose(accounts: GoogleAccount[]): Promise<GoogleAccount | undefined> {
  // Settles only when a button is clicked, so the sign-in stays pending while the dialog is open.
  // Cancel resolves with undefined instead of rejecting, which keeps it apart from a failure.
  return new Promise((resolve) => {
    const host = document.createElement("google-accounts");
    const root = host.attachShadow({ mode: "open" });
    const layer = document.createElement("div");
    const list = layer.appendChild(document.createElement("section"));
    // The note decides the look: with one, the button gets a second line; without one, it is
    // styled as Cancel. Names and addresses go in as text, never parsed as markup.
    const offer = (account: GoogleAccount | undefined, title: string, note = "") => {
      const button = list.appendChild(document.createElement("button"));
      button.append(title);
      if (note) button.appendChild(document.createElement("small")).textContent = note;
      else button.className = "cancel";
      button.addEventListener("click", () => {
        // The dialog leaves the page before the caller goes on to request the token.
        host.remove();
        resolve(account);
      });
    };
    list.appendChild(document.createElement("h2")).textContent = "Google";
    for (const account of accounts) offer(account, account.name, account.email);
    offer(undefined, "Cancel");
    root.appendChild(document.createElement("style")).textContent = STYLE;
    root.appendChild(layer);
    document.body.appendChild(host);
  });
}

/** Google sign-in: a small chooser in place of the system's, with accounts that the local server vouches for. */
export function google({ answer, settings }: Shell): Operations {
  // Paths are appended directly, so `apiBase` must end in a slash: an empty path lists the
  // accounts, and "/a1/token" gives "google/accounts/a1/token" after the base.
  const ask = async <T>(path: string, method = "GET") =>
    (await (await fetch(`${settings.apiBase}google/accounts${path}`, { method })).json()) as T;

  async function signIn(): Promise<void> {
    const { items } = await ask<{ items: GoogleAccount[] }>("");
    const account = await choose(items);
    // Without an account the page finds its own words.
    if (!account) return answer("googleResult", "", "");
    const { idToken } = await ask<{ idToken: string }>(`/${account.id}/token`, "POST");
    answer("googleResult", idToken, "");
  }

  return {
    startGoogleSignIn() {
      // The operation returns at once. A rejection from either request or from reading its JSON
      // becomes the third argument, so the page still gets its answer.
      signIn().catch((error: Error) => answer("googleResult", "", error.message));
    },
    // Nothing is kept here between sign-ins, so there is nothing to clear.
    signOutGoogle() {},
  };
}
