/*
 * Serves the two legal documents as complete HTML pages that need no script. Each request picks a
 * text by route and language and fills one template with it, the style sheet included.
 */
import { html, raw } from "hono/html";
import { legalTexts } from "./legal-texts";
import type { Platform } from "./platform";

/** The privacy policy and the user agreement, in the language of the parameter "lang" (zh, en or pt). */
export function registerLegalPages({ app }: Platform): void {
  // The names are both the routes and the keys of legalTexts, so the two can't drift apart.
  for (const name of ["privacy", "terms"] as const)
    app.get(`/${name}`, (c) => {
      const asked = c.req.query("lang");
      // Anything but "en" or "pt", a missing parameter included, falls back to Chinese: ?lang=fr
      // gives "zh", which the page declares as zh-CN.
      const language = asked === "en" || asked === "pt" ? asked : "zh";
      const { title, updated, sections } = legalTexts[name][language];
      // The template escapes what is inserted. Only the constant style sheet goes in raw, since
      // escaping would spoil its quotation marks.
      return c.html(html`<!doctype html>
        <html lang="${{ zh: "zh-CN", en: "en", pt: "pt" }[language]}">
          <head>
            <meta charset="utf-8" />
            <meta name="viewport" content="width=device-width, initial-scale=1" />
            <title>${title} · Veltrana</title>
            <style>
              ${raw(STYLE)}
            </style>
          </head>
          <body>
            <main>
              <h1>${title}</h1>
              <p class="updated">${updated}</p>
              ${sections.map(([heading, ...texts]) => html`<h2>${heading}</h2>${texts.map((text) => html`<p>${text}</p>`)}`)}
            </main>
          </body>
        </html>`);
    });
}

/**
 * Read when a request comes, long after the module has loaded, so it may stand below its use.
 */
const STYLE = `
  @font-face { font-family: "VELTRANA Inter"; src: url("fonts/InterVariable.woff2") format("woff2");
    font-weight: 100 900; font-display: swap; }
  :root { color-scheme: light dark; }
  body { margin: 0; color: #1d1f21; background: #fbfaf8; font: 17px/1.65 "VELTRANA Inter", system-ui, sans-serif; }
  main { max-width: 38em; margin: 0 auto; padding: 48px 24px 96px; }
  h1 { margin: 0; font-size: 30px; line-height: 1.25; letter-spacing: -0.02em; }
  h2 { margin: 36px 0 0; font-size: 19px; line-height: 1.4; }
  p { margin: 8px 0 0; text-wrap: pretty; }
  .updated { color: #6a6f75; font-size: 15px; }
  @media (prefers-color-scheme: dark) {
    body { color: #e8e6e3; background: #17181a; }
    .updated { color: #9aa0a6; }
  }
`;
