/*
 * Joins the account modules into one area for the shell: tab, actions, forms, confirmation layer
 * and the steps to run at certain moments. Loading the module also has two effects of its own: it
 * connects the account port, through which other code reaches the token check, device and session
 * expiry, and it registers the answer to a profile conflict.
 */
import { type Area, fieldRule } from "../shell/area";
import { accountPort } from "../shell/connections";
import { closeModal } from "../shell/modal";
import { connectPort } from "../shell/ports";
import { shell } from "../shell/state";
import { accountForms } from "./account-forms";
import { accountForm, chooseAvatar, openAccountProfile } from "./account-page";
import { loadAccountLocalState } from "./account-state";
import { onProfileConflict, synchronizeAccountState } from "./account-upload";
import { authActions, openAuth, openBindEmail } from "./auth-sheets";
import { blockConfirmation, blockedUserActions } from "./blocked-users";
import { openCustomerServicePage } from "./customer-service";
import { deleteAccount } from "./delete-account";
import { currentDevice } from "./device";
import { updateOpenWordStars } from "./favorite-controls";
import { favoriteActions } from "./favorites";
import { historyActions, updateOpenHistory } from "./history";
import { importActions } from "./legacy-import";
import { renderProfile } from "./profile-tab";
import { reportActions, reportForms } from "./reports";
import { hasSecureToken } from "./session-state";
import {
  googleResult,
  handleSessionExpired,
  restoreSession,
  signOut,
  validateActiveSession,
} from "./sign-in";

connectPort(accountPort, { hasSecureToken, device: currentDevice, sessionExpired: handleSessionExpired });

// The profile page is drawn again only if its form is open; a conflict must not bring up the page
// while the learner is elsewhere.
onProfileConflict(() => {
  if (accountForm()) openAccountProfile();
});

/**
 * The action groups are spread into one object, where a later group replaces an equal name from an
 * earlier one, so action names must differ across the modules. The account-state step reads the
 * session's email when it runs, not when this module loads.
 */
export const accountArea: Area = {
  name: "account",
  tabs: { profile: renderProfile },
  actions: {
    ...authActions,
    ...favoriteActions,
    ...historyActions,
    ...reportActions,
    ...blockedUserActions,
    ...importActions,
    "account-profile": openAccountProfile,
    "profile-reset-password": () => openAuth("reset"),
    "bind-email": openBindEmail,
    "sign-out": () => {
      // The open sheet is closed before the session ends, so that it does not stay over the
      // signed-out view.
      closeModal();
      signOut();
    },
    "delete-account": deleteAccount,
    "open-customer-service": openCustomerServicePage,
  },
  forms: { ...accountForms, ...reportForms },
  change: [fieldRule<HTMLInputElement>({ match: "#account-avatar-input", run: chooseAvatar })],
  layers: { confirmation: blockConfirmation },
  moments: {
    starting: {
      session: restoreSession,
      "account-state": () => loadAccountLocalState(shell.session?.email ?? ""),
    },
    started: {
      session: validateActiveSession,
      synchronization: () => synchronizeAccountState(true),
    },
    accountChanged: { "word-stars": updateOpenWordStars, history: updateOpenHistory },
    learnerStateApplied: { "word-stars": updateOpenWordStars },
    accountCheck: {
      session: validateActiveSession,
      // Wrapped in a function so that nothing the shell may pass can land in the parameter that
      // the step at the start sets to true.
      synchronization: () => synchronizeAccountState(),
    },
  },
  native: {
    googleResult,
  },
};
