/*
 * Fills a test server with approved, shared media by writing to its store and files directly. Each
 * entry gets a drawn SVG cover, while the video files are left to the caller, as shareEpisodes
 * supplies them through fields.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import type { MediaResource } from "../../app/media/types";
import type { PlatformServer } from "../../platform/server";
import { catalogSection } from "../../platform/server/catalog";

/** Puts a drawn cover where the server reads files from. */
function drawCover(server: PlatformServer, key: string, hue: number): void {
  const path = server.files.pathOf(key);
  mkdirSync(dirname(path), { recursive: true });
  const size = 'width="640" height="400"';
  writeFileSync(
    path,
    `<svg xmlns="http://www.w3.org/2000/svg" ${size}><rect ${size} fill="hsl(${hue} 50% 50%)"/></svg>`,
  );
}

/** Adds shared videos with covers to the catalog, before the sample media. Fields may be given for each. */
export function shareResources(
  server: PlatformServer,
  count: number,
  fields: (index: number) => Partial<MediaResource> = () => ({}),
): void {
  // The given fields are spread last, so they win over the defaults, even over the id.
  const resources = Array.from({ length: count }, (_, index): MediaResource => {
    const id = `shared-${index}`;
    const coverObjectKey = `covers/${id}.svg`;
    // Steps of 47 degrees set neighbouring covers apart, and the remainder keeps the hue within
    // the circle: index 8 gives 376, so 16.
    drawCover(server, coverObjectKey, (index * 47) % 360);
    return {
      id,
      title: `Aula ${index + 1}`,
      summary: "",
      mainCategory: "教学",
      levels: ["A1"],
      mediaLanguages: ["BR"],
      processingStatus: "ready",
      moderationStatus: "approved",
      isShared: true,
      videoFileNames: ["1"],
      videoObjectKeys: [`videos/${id}.mp4`],
      coverObjectKey,
      ...fields(index),
    };
  });
  catalogSection(server.store).resources.push(...resources);
}
