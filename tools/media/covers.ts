/*
 * Draws the cover of a resource as one SVG and photographs it in a browser page as a JPEG.
 * `paintCover` gets the drawing from `drawCover`, which finds the composition in `COVERS` by the
 * resource's folder, the scenery in `PLACES` and the people in `LOOKS`. A missing composition or
 * look throws, so a new resource needs both before its cover can be made.
 */
import type { Browser } from "playwright-core";
import { folderOf, isPodcast } from "./catalog";
import type { Resource, Series } from "./dialogues";
import { drawPerson, LOOKS, shade } from "./people";
import { PLACES } from "./places";
import { at, box, dot, path, repeat, stroke } from "./shapes";

const WIDTH = 1280;
const HEIGHT = 800;

/** Where and how large a place is drawn. */
const SCENERY: [x: number, y: number, scale: number] = [-60, 30, 1.46];

interface Cover {
  /**
   * The background colour; the edge of the arch and the waves are shades of it.
   */
  ground: string;
  /**
   * A key of `PLACES`.
   */
  place?: string;
  /** The counter or table of the place stands before the people. */
  counter?: boolean;
  /**
   * Names must be spelled as in the series' entry in `LOOKS`.
   */
  people: [name: string, x: number, facing: 1 | -1][];
  /**
   * The scale of the people, 1.82 if left out.
   */
  size?: number;
  thing?: string;
}

/**
 * Both stand 210 from the middle of the cover, which is at 640: one at 430, the other at 850, with
 * opposite facings.
 */
const pair = (left: string, right: string): Cover["people"] => [
  [left, 430, 1],
  [right, 850, -1],
];

/**
 * Centred on x = 0, like the suitcase and the microphone, so that `drawCover` can place them all
 * in the same way. The three candles stand at -36, 0 and 36.
 */
const cake = `${box(-70, -58, 140, 58, "#7a4630", 10)}${path("M-70-44c12 20 24 20 35 0c12 20 24 20 35 0c12 20 24 20 35 0c12 20 24 20 35 0v-14h-140Z", "#fbe3d0")}<ellipse cx="0" cy="2" rx="96" ry="10" fill="#fffaf0"/>${[-36, 0, 36].map((x) => `${box(x - 4, -88, 8, 32, "#e9a13b", 3)}${path(`M${x}-112c9 12 7 20 0 22c-7-2-9-10 0-22Z`, "#ffd45e")}`).join("")}`;

const suitcase = `${box(-74, -120, 148, 120, "#3472a8", 16)}${stroke("M-26-120v-26h52v26", "#234f75", 10)}${stroke("M-40-104v88M0-104v88M40-104v88", "#2a6294", 7)}`;

const microphone = `${box(-5, -40, 10, 150, "#3a3233", 4)}${box(-26, -150, 52, 112, "#4a4143", 26)}${stroke("M-25-112H25M-25-94H25M-25-76H25", "#7b6f70", 4)}${stroke("M-42-88c0 64 84 64 84 0", "#3a3233", 8)}`;

/** By the folder of the resource. */
const COVERS: Record<string, Cover> = {
  "padaria-da-esquina-1": {
    ground: "#e79a4a",
    place: "bakery",
    counter: true,
    people: [["Lia", 640, 1]],
    size: 2.1,
  },
  "padaria-da-esquina-2": { ground: "#cf6a55", place: "bakery", people: pair("Lia", "Célia"), thing: cake },
  "lisboa-a-pe": { ground: "#5fa6b8", place: "tram-stop", people: [["Inês", 930, -1]], size: 2.1 },
  "flat-twelve": { ground: "#8b76ad", place: "living-room", people: pair("Maya", "Ben") },
  "la-plaza-a1": {
    ground: "#4c9a86",
    place: "market",
    counter: true,
    people: [["Carmen", 440, 1]],
    size: 2,
  },
  "la-plaza-b1": { ground: "#e0b04a", place: "plaza", people: pair("Marta", "Diego") },
  "a-ultima-sessao": {
    ground: "#5a2a38",
    place: "cinema",
    counter: true,
    people: [["Antônio", 860, -1]],
    size: 2,
  },
  "malas-trocadas": {
    ground: "#e8a383",
    place: "platform",
    people: pair("Nina", "Miguel"),
    thing: at(0, 22, 1.1, suitcase),
  },
  "papo-de-domingo": { ground: "#f0bd55", people: pair("Bia", "Caio"), thing: microphone },
  "entre-linhas": { ground: "#2f5266", people: pair("Helena", "Duarte"), thing: microphone },
};

/**
 * The largest disc comes first, since SVG paints later shapes over earlier ones: the radius is 620
 * at index 0 and 180 at index 4, while the shade goes from 0.07 to 0.35.
 */
const waves = (ground: string) =>
  `${repeat(5, (index) => dot(640, 430, 620 - index * 110, shade(ground, 0.07 * (index + 1))))}`;

function drawCover(series: Series, resource: Resource): string {
  const folder = folderOf(series, resource);
  const cover = COVERS[folder];
  const scenery = PLACES[cover?.place ?? ""];
  // A podcast may do without a place and gets the waves; the cover of a video needs one.
  if (!cover || (!scenery && !isPodcast(resource))) throw new Error(`No cover for ${folder}`);
  const size = cover.size ?? 1.82;
  const people = cover.people.map(([name, x, facing]) => {
    const look = LOOKS[series.slug]?.[name];
    if (!look) throw new Error(`${folder}: nobody has drawn ${name}`);
    return at(x, 812, size, drawPerson(look, facing));
  });
  // The scene shows through an arch, like a shop window; the people stand before it.
  const arch = "M190 800V440C190 180 400 60 640 60S1090 180 1090 440V800Z";
  // The frame is drawn before the scene, which is clipped to the same outline and so lies over the
  // inner half of the 36 wide stroke.
  const ground = scenery
    ? `<clipPath id="arch"><path d="${arch}"/></clipPath><path d="${arch}" fill="none" stroke="${shade(cover.ground, 0.45)}" stroke-width="36"/><g clip-path="url(#arch)">${at(...SCENERY, scenery.back)}</g>`
    : waves(cover.ground);
  // The order of the parts decides what covers what: ground, people, counter, then the thing in
  // front. Unlike the back of the place, its front isn't clipped to the arch.
  return `${box(0, 0, WIDTH, HEIGHT, cover.ground)}${ground}${people.join("")}${cover.counter && scenery ? at(...SCENERY, scenery.front) : ""}${cover.thing ? at(640, 770, 1.5, cover.thing) : ""}`;
}

export async function paintCover(browser: Browser, series: Series, resource: Resource, file: string) {
  const tab = await browser.newPage({ viewport: { width: WIDTH, height: HEIGHT } });
  // Without the body's margin the SVG fills the viewport exactly. The arms, which a film raises
  // and lowers, are hidden on a cover.
  await tab.setContent(
    `<style>body{margin:0}.arm{display:none}</style><svg width="${WIDTH}" height="${HEIGHT}" style="display:block">${drawCover(series, resource)}</svg>`,
  );
  await tab.screenshot({ path: file, type: "jpeg", quality: 84 });
  await tab.close();
}
