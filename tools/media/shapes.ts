/** Small pieces that the drawn places and covers share. Scenes are 960 wide and 540 high. */
import { shade } from "./people";

/**
 * Like the other helpers here it returns SVG text, so pieces are combined by joining strings, and
 * a later string covers an earlier one. `x` and `y` are the top left corner.
 */
export const box = (x: number, y: number, width: number, height: number, fill: string, radius = 0) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}" fill="${fill}"/>`;

export const dot = (x: number, y: number, radius: number, fill: string) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}"/>`;

export const path = (d: string, fill: string) => `<path d="${d}" fill="${fill}"/>`;

/**
 * The fill is switched off because SVG would otherwise fill the area that an open line encloses.
 */
export const stroke = (d: string, colour: string, width: number) =>
  `<path d="${d}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`;

/**
 * Content is drawn around its own origin and scaled before it is moved: with `at(100, 50, 2, …)`
 * its point 10,0 lands at 120,50.
 */
export const at = (x: number, y: number, scale: number, content: string) =>
  `<g transform="translate(${x} ${y}) scale(${scale})">${content}</g>`;

/**
 * Joins without a separator; a count of 0 gives an empty string.
 */
export const repeat = (count: number, draw: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => draw(index)).join("");

/** Moves to and fro: `dx` and `dy` in pixels, `period` in seconds. */
export const sway = (dx: number, dy: number, period: number, content: string) =>
  `<g data-sway="${dx} ${dy} ${period}">${content}</g>`;

/** Moves on at `speed` pixels a second and starts again after `distance`. */
export const flow = (speed: number, distance: number, content: string) =>
  `<g data-flow="${speed} ${distance}">${content}</g>`;

/** Drives from one offset to another in the first `seconds` of a scene. */
export const travel = (from: number, to: number, seconds: number, content: string) =>
  `<g data-travel="${from} ${to} ${seconds}">${content}</g>`;

/**
 * The two wisps sway with different periods, 3.2 and 2.6 seconds, so they drift out of step. `x`,
 * `y` is the lower end of the left one, which rises 32 pixels.
 */
export const steam = (x: number, y: number) =>
  `<g opacity="0.55">${sway(5, -5, 3.2, stroke(`M${x} ${y}c-9-12 9-18 0-32`, "#fff", 5))}${sway(-4, -6, 2.6, stroke(`M${x + 15} ${y + 3}c-8-10 8-16 0-28`, "#fff", 5))}</g>`;

/**
 * `y` is the rim. The handle comes first so that the body covers its ends.
 */
export const cup = (x: number, y: number, colour = "#fffaf0") =>
  `${stroke(`M${x + 19} ${y + 8}c15-2 15 17-2 15`, colour, 6)}${path(`M${x - 22} ${y}h44c0 26-8 34-22 34s-22-8-22-34Z`, colour)}<ellipse cx="${x}" cy="${y + 1}" rx="20" ry="4" fill="#6b4028"/><ellipse cx="${x}" cy="${y + 36}" rx="32" ry="5" fill="${shade(colour, -0.08)}"/>`;

/**
 * Hangs from the top edge of the scene. The shade peaks about 3 pixels above `length`, so it hides
 * the end of the cord.
 */
export const lamp = (x: number, length: number, colour: string) =>
  `<circle cx="${x}" cy="${length + 28}" r="62" fill="#fff3c4" opacity="0.3"/>${stroke(`M${x} 0V${length}`, "#5b4636", 3)}${path(`M${x - 30} ${length + 30}c2-44 58-44 60 0Z`, colour)}<ellipse cx="${x}" cy="${length + 30}" rx="30" ry="5" fill="#fff3c4"/>`;

/**
 * The leaves meet at `x`, `y`, and the pot with its rim is drawn last to cover that point. The pot
 * reaches 40 pixels below it.
 */
export const plant = (x: number, y: number, pot = "#c96f4a", leaf = "#5c8f62") =>
  `${path(`M${x} ${y}c-46-18-46-62-34-84c22 14 36 44 34 84Z`, leaf)}${path(`M${x} ${y}c46-18 46-62 34-84c-22 14-36 44-34 84Z`, shade(leaf, -0.12))}${path(`M${x} ${y}c-22-40-14-88 0-108c14 20 22 68 0 108Z`, shade(leaf, 0.14))}${path(`M${x - 26} ${y - 4}h52l-7 44h-38Z`, pot)}${box(x - 30, y - 8, 60, 11, shade(pot, 0.12), 3)}`;

export const cloud = (x: number, y: number, scale: number, colour = "#fffdf7") =>
  at(
    x,
    y,
    scale,
    path("M-60 20c-26 0-26-34 0-34c2-34 50-38 60-12c30-12 48 12 38 28c16 0 16 18 0 18Z", colour),
  );

/**
 * The origin is the foot of the trunk, so `y` stays on the ground at every scale.
 */
export const tree = (x: number, y: number, scale: number, leaf = "#6d9c63") =>
  at(
    x,
    y,
    scale,
    `${box(-7, -80, 14, 80, "#7c5a41", 4)}${dot(0, -130, 52, leaf)}${dot(-36, -102, 36, shade(leaf, -0.08))}${dot(36, -104, 38, shade(leaf, 0.08))}`,
  );

/** A window with panes; `view` shows through and is cut to the glass. */
export const pane = (x: number, y: number, width: number, height: number, frame: string, view: string) => {
  // The clip is found by this id, so no two panes in one SVG may stand at the same position.
  const id = `pane-${x}-${y}`;
  // The order matters: the frame lies behind, the clipped view covers its middle, and the bars go
  // over the view. The view is not moved, so it is drawn in the coordinates around the pane, not
  // from the pane's corner.
  return `<clipPath id="${id}"><rect x="${x}" y="${y}" width="${width}" height="${height}"/></clipPath>${box(x - 10, y - 10, width + 20, height + 20, frame, 6)}<g clip-path="url(#${id})">${view}</g>${stroke(`M${x + width / 2} ${y}V${y + height}M${x} ${y + height / 2}H${x + width}`, frame, 6)}${box(x - 18, y + height + 8, width + 36, 12, shade(frame, -0.1), 3)}`;
};

/** The front of a house with rows of windows. */
export const house = (
  x: number,
  top: number,
  width: number,
  colour: string,
  { rows = 3, columns = 2, roof = "#c56a4b", bottom = 470, shutter = "" } = {},
) => {
  // Each window is centred in its column. With `x` 100, `width` 200 and two columns, the 30 wide
  // windows start at 135 and 235.
  const gap = width / columns;
  const glass = shade(colour, -0.42);
  // Windows are counted row by row, 88 pixels apart, and are not fitted to the height: with `top`
  // 200 the third row starts at 402 and its surround ends at 455, just above the default `bottom`
  // of 470.
  return `${box(x, top, width, bottom - top, colour)}${box(x - 6, top - 12, width + 12, 16, roof, 3)}${repeat(
    rows * columns,
    (index) => {
      const wx = x + gap * ((index % columns) + 0.5) - 15;
      const wy = top + 26 + Math.floor(index / columns) * 88;
      return `${box(wx - 5, wy - 5, 40, 58, shade(colour, 0.4), 4)}${box(wx, wy, 30, 48, glass, 2)}${stroke(`M${wx + 15} ${wy}v48M${wx} ${wy + 22}h30`, shade(colour, 0.4), 3)}${shutter ? `${box(wx - 17, wy - 2, 12, 52, shutter, 2)}${box(wx + 35, wy - 2, 12, 52, shutter, 2)}` : ""}`;
    },
  )}`;
};

export const awning = (x: number, y: number, width: number, colour: string, other = "#fff6e6") => {
  // Each stripe ends in a half circle as wide as itself: a width of 160 gives stripes of 20 with a
  // radius of 10, 44 pixels high in all.
  const stripe = width / 8;
  return repeat(8, (index) =>
    path(
      `M${x + index * stripe} ${y}h${stripe}v34a${stripe / 2} ${stripe / 2} 0 0 1-${stripe} 0Z`,
      index % 2 ? other : colour,
    ),
  );
};
