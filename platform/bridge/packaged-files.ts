import type { Operations } from "./shell";

/** The app's own files and the covers, which the shell hands to the web view. */
export function packagedFiles(): Operations {
  return {
    readAssetText(path) {
      const request = new XMLHttpRequest();
      request.open("GET", path, false);
      request.send();
      return request.status === 200 ? request.responseText : "";
    },
    // The browser's own cache does what the shell's cover proxy is for.
    coverImageURL: (url) => url,
    coverThumbnailURL: (url) => url,
    clearCoverImageCache() {},
  };
}
