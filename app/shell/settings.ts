/**
 * What differs between installations. A shell or server may set `veltranaSettings` on the window before the
 * page's own script runs; a build may set VITE_… variables; otherwise the page talks to where it came from.
 */
export interface Settings {
  /** Base of every server request that the page sends itself, and of the legal pages. Ends with a slash. */
  apiBase: string;
  /** Origin under which the shell serves the app's packaged files to frames, such as dictionary entries. */
  assetOrigin: string;
  /** Host of the signed media files; an unsigned link on it counts as expired. */
  mediaHost: string;
  /** Ending of the host names of the object storage that uploads go to, with its leading dot. */
  storageHostSuffix: string;
  /** The account that has reviewer rights whatever role the server reports. */
  ownerEmail: string;
  vocabularyCreditsURL: string;
  offlineCoverHost: string;
}

interface SettingsWindow {
  veltranaSettings?: Partial<Settings>;
  location?: Location;
}

const build = (import.meta.env ?? {}) as Record<string, string | undefined>;
const host = globalThis as unknown as SettingsWindow;
const given = host.veltranaSettings ?? {};

function setting(name: keyof Settings, variable: string, fallback: string): string {
  return given[name] || build[variable] || fallback;
}

const pageOrigin = host.location ? new URL("/", host.location.href).href : "http://localhost/";

export const API_BASE = setting("apiBase", "VITE_API_BASE", pageOrigin).replace(/\/*$/, "/");
export const ASSET_ORIGIN = setting(
  "assetOrigin",
  "VITE_ASSET_ORIGIN",
  "https://appassets.androidplatform.net",
);
export const MEDIA_HOST = setting("mediaHost", "VITE_MEDIA_HOST", "media.veltrana.invalid");
export const STORAGE_HOST_SUFFIX = setting(
  "storageHostSuffix",
  "VITE_STORAGE_HOST_SUFFIX",
  ".storage.veltrana.invalid",
);
export const OWNER_EMAIL = setting("ownerEmail", "VITE_OWNER_EMAIL", "").trim().toLowerCase();
export const VOCABULARY_CREDITS_URL = setting("vocabularyCreditsURL", "VITE_VOCABULARY_CREDITS_URL", "");
export const OFFLINE_COVER_HOST = setting(
  "offlineCoverHost",
  "VITE_OFFLINE_COVER_HOST",
  "offline.veltrana.invalid",
);
