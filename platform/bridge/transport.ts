import { readSecureText } from "./secure-storage";
import type { Operations, Shell } from "./shell";

/** Server requests: the shell adds the sign-in token itself, so the page never holds it. */
export function transport({ answer, settings }: Shell): Operations {
  return {
    apiRequest(requestId, path, method, bodyJSON, auth) {
      const headers: Record<string, string> = {
        Accept: "application/json",
        // The server words its refusals for the learner, so it must know the app's language.
        "Accept-Language": document.documentElement.lang,
      };
      const token = auth && readSecureText("access-token");
      if (token) headers.Authorization = `Bearer ${token}`;
      if (bodyJSON) headers["Content-Type"] = "application/json";
      fetch(settings.apiBase + path.replace(/^\//, ""), { method, headers, body: bodyJSON || undefined })
        .then(async (response) => answer("resolveApi", requestId, response.status, await response.text()))
        .catch(() => answer("resolveApi", requestId, 0, ""));
    },
  };
}
