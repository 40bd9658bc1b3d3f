/** Where the dialogues take place. `front` lies before the people: a counter, a table, a railing. */
import { shade } from "./people";
import {
  at,
  awning,
  box,
  cloud,
  cup,
  dot,
  flow,
  house,
  lamp,
  pane,
  path,
  plant,
  repeat,
  steam,
  stroke,
  sway,
  travel,
  tree,
} from "./shapes";

/**
 * A setting split into two SVG fragments, so that people can be painted between them. Both use the
 * coordinates of a frame 960 wide and 540 high, with y growing downwards.
 */
export interface Place {
  /**
   * Each entry starts with a fill over the whole frame, a flat box or a sky, and paints its
   * details on top. Anything drawn before this string would be hidden.
   */
  back: string;
  /**
   * Empty where nothing stands before the people. Otherwise it keeps mostly to the bottom of the
   * frame, so that faces stay visible.
   */
  front: string;
}

/**
 * Setting x2 to 0 and y2 to 1 turns the default left-to-right gradient into one from top to
 * bottom. The id is fixed, so a drawing may contain one sky; with two, both fills would refer to
 * the same id. Each place here uses at most one.
 */
const sky = (top: string, bottom: string) =>
  `<defs><linearGradient id="sky" x2="0" y2="1"><stop stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient></defs>${box(0, 0, 960, 540, "url(#sky)")}`;

/**
 * The lighter strip at y 462 overlaps the top of the darker front, which starts at 470, and reads
 * as the table's surface. The things come last so that they stand on it, and they are given in
 * frame coordinates, not relative to the table.
 */
const table = (colour: string, things: string) =>
  `${box(0, 470, 960, 70, colour)}${box(0, 462, 960, 16, shade(colour, 0.16), 4)}${things}`;

/**
 * The point (x, y) is the middle of the flat underside, so a loaf rests on a shelf when both get
 * the same y. bread(240, 345) runs from x 214 to 266 and lies on shelf(210, 345, 340). The two
 * lighter strokes are the cuts in the crust, derived from the loaf's colour.
 */
const bread = (x: number, y: number, colour = "#d99a4e") =>
  `${path(`M${x - 26} ${y}c-6-26 58-26 52 0Z`, colour)}${stroke(`M${x - 10} ${y - 13}l6 7M${x + 4} ${y - 15}l6 8`, shade(colour, 0.35), 3)}`;

/**
 * Here y is the upper edge of the board, the same line that bread and bookRow use as their base.
 */
const shelf = (x: number, y: number, width: number, colour = "#a86d43") => box(x, y, width, 10, colour, 3);

/**
 * Stands `count` books on the line y, starting at x. Height and colour come from the index rather
 * than from chance, so the same call gives the same row on every run.
 */
const bookRow = (x: number, y: number, count: number) => {
  // The number of colours is tied to the remainder by 6 used below; an added colour is not reached
  // until that number changes too.
  const colours = ["#c8604a", "#3f7f8c", "#e2b04a", "#6f5b8a", "#f1e3c8", "#5c8f62"];
  // Books are 13 wide and start 15 apart, which leaves a gap of 2. Twelve books from x 100 end at
  // 278, inside the living room's shelf that runs from 90 to 290.
  return repeat(count, (index) => {
    // The remainders run 0, 2, 4, 1, 3 and then repeat, giving heights of 44, 54, 64, 49 and 59.
    // The row looks uneven without two equal neighbours.
    const height = 44 + ((index * 7) % 5) * 5;
    // Subtracting the height puts the top where it must be for the book to end at y. The colour
    // index runs 0, 5, 4, 3, 2, 1, so neighbours differ; it stays within the list, and the
    // fallback serves the type checker.
    return box(x + index * 15, y - height, 13, height, colours[(index * 5) % 6] ?? "#c8604a", 2);
  });
};

/**
 * Four rolls lie on the plate and three more sit 18 units higher, near the gaps of the lower row.
 * With x 480 the lower ones are centred at 442, 468, 494 and 520, the upper ones at 456, 482 and
 * 508. The upper row is painted second so that it overlaps the lower one.
 */
const cheeseBreads = (x: number, y: number) =>
  `<ellipse cx="${x}" cy="${y + 6}" rx="70" ry="10" fill="#fffaf0"/>${[-38, -12, 14, 40].map((dx) => dot(x + dx, y - 8, 16, "#e8b45c")).join("")}${[-24, 2, 28].map((dx) => dot(x + dx, y - 26, 15, "#f0c474")).join("")}`;

/**
 * Painted from far to near: sky, neighbouring houses, the bakery's wall over their inner edges,
 * windows and door, the awning, and finally the pavement. Wall and door reach down to 480 while
 * the pavement starts at 470, so their lower edges are covered and no gap shows. Three places
 * build on this string, so a change here alters them all.
 */
const bakeryFront = `${sky("#bfe0e6", "#fbeed4")}${cloud(180, 70, 1)}${cloud(760, 50, 0.8)}
  ${house(-30, 120, 190, "#e9b8a0", { rows: 4 })}${house(800, 90, 190, "#a9c7bd", { rows: 4 })}
  ${box(160, 60, 640, 420, "#f2d9ae")}${box(150, 50, 660, 18, "#b9613f", 4)}
  ${repeat(4, (index) => `${box(205 + index * 150, 88, 90, 84, "#fff6e4", 5)}${box(212 + index * 150, 95, 76, 70, "#86a9ab", 3)}${stroke(`M${250 + index * 150} 95v70`, "#fff6e4", 4)}`)}
  ${box(190, 262, 380, 170, "#7d9b95", 6)}${box(200, 272, 360, 160, "#f9e5b8")}${shelf(210, 345, 340)}${shelf(210, 415, 340)}
  ${[240, 305, 370, 435, 505].map((x) => bread(x, 345)).join("")}${[270, 340, 410, 480].map((x) => bread(x, 415, "#c98543")).join("")}
  ${box(620, 250, 130, 230, "#8c4b33", 6)}${box(636, 268, 98, 110, "#f9e5b8", 4)}${dot(734, 400, 7, "#f2c14e")}
  ${awning(170, 200, 610, "#d4593f")}
  ${box(0, 470, 960, 70, "#d9c8b2")}${stroke("M0 472H960", "#c4b097", 5)}`;

/**
 * Drawn from its own corner and then moved to (560, 190) by the group. The wheels end at 190 + 250
 * + 36 = 476, slightly below the top of the pavement, so the bus has to be painted after the
 * street. It reaches x 990, which means its rear or front end is cut by the frame. As the position
 * sits in the group, "bus-leaving" can hand the whole string to travel unchanged.
 */
const bus = `<g transform="translate(560 190)">${box(0, 0, 430, 250, "#3f7fa6", 26)}${box(0, 150, 430, 30, "#f4c64e")}${repeat(3, (index) => box(28 + index * 104, 34, 88, 92, "#d9eef0", 10))}${box(344, 34, 62, 180, "#d9eef0", 10)}${stroke("M375 34v180", "#3f7fa6", 5)}${dot(90, 250, 36, "#2c2a2d")}${dot(90, 250, 15, "#b9b4ae")}${dot(300, 250, 36, "#2c2a2d")}${dot(300, 250, 15, "#b9b4ae")}</g>`;

/**
 * The post comes first and the blue plate covers its top. The small white shapes on the plate form
 * a bus with two windows and two wheels. The post ends at 480, on the pavement.
 */
const busSign = `${box(76, 120, 9, 360, "#59636a", 4)}${box(44, 96, 74, 74, "#2f6a9e", 12)}${box(60, 112, 42, 34, "#fff", 6)}${box(65, 117, 14, 12, "#2f6a9e", 2)}${box(83, 117, 14, 12, "#2f6a9e", 2)}${dot(70, 148, 5, "#fff")}${dot(92, 148, 5, "#fff")}`;

/**
 * Only the ridge, between about y 246 and 330, is meant to be seen. The shape is closed down to
 * 540, so whoever uses it has to paint ground over the lower part afterwards.
 */
const hills = (colour: string) =>
  path("M0 330C120 270 230 300 340 262C470 220 560 300 700 258C820 222 900 262 960 246V540H0Z", colour);

/**
 * Two houses on each side leave the middle from x 260 to 700 open for the hills, narrower houses
 * and vehicles. `bottom` should lie below the top of the ground, as the caller's 480 does against
 * ground starting at 440, or the houses would seem to float.
 */
const lisbonHouses = (bottom: number) =>
  [
    house(-20, 110, 150, "#f3cf6b", { bottom, shutter: "#4f8a6a" }),
    house(130, 70, 130, "#f2e6d4", { rows: 4, bottom }),
    house(700, 60, 130, "#e7a08a", { rows: 4, bottom, shutter: "#fbf2e2" }),
    house(830, 120, 160, "#a8ccd4", { bottom }),
  ].join("");

/**
 * Uses its own coordinates, moved to (330, 178) by the group. The pole at the top rises to 60
 * above the roof, y 118 in the frame, towards the overhead wire of lisbonStreet. The three windows
 * start 88 apart and end at 276, inside the body's width of 300.
 */
const tram = `<g transform="translate(330 178)">${stroke("M150 0L120-60H190", "#5a5148", 5)}${box(0, 0, 300, 230, "#f2b632", 22)}${box(0, 0, 300, 34, "#fff4da", 16)}${repeat(3, (index) => box(22 + index * 88, 48, 78, 76, "#cfe6e6", 8))}${box(0, 140, 300, 12, "#fff4da")}${dot(150, 178, 13, "#fff4da")}${box(-8, 214, 316, 18, "#8d3b2f", 8)}</g>`;

/**
 * `vehicles` is markup placed after the houses and the wire but before the ground, so a tram hides
 * the houses and the ground covers whatever reaches below y 440. An empty string leaves the street
 * without traffic. The two rails are 360 apart at the bottom and 120 at the far edge, which gives
 * the depth.
 */
const lisbonStreet = (vehicles: string) =>
  `${sky("#a9dbe8", "#fdf0d2")}${cloud(470, 70, 0.9)}${hills("#e4cfa6")}${lisbonHouses(480)}${house(262, 150, 80, "#c9dcc0", { rows: 3, columns: 1 })}${house(616, 140, 84, "#f6dca0", { rows: 3, columns: 1 })}${stroke("M0 116C300 150 660 150 960 96", "#6a6157", 2)}${vehicles}${box(0, 440, 960, 100, "#d8cab6")}${stroke("M300 540L420 440M660 540L540 440", "#8d8377", 6)}`;

/**
 * Shared interior of the tram and the train; wall, seat colour and the landscape are what differ.
 * Both windows get the same `view`, drawn in frame coordinates, so it must cover x 90 to 870 and y
 * 70 to 280. Trim and highlights are shades of the two colours, which therefore need six hex
 * digits. Six hanging grips stand 152 apart, from x 100 to 860, and the seats are painted last.
 */
const vehicle = (wall: string, seat: string, view: string) => ({
  back: `${box(0, 0, 960, 540, wall)}${pane(90, 70, 340, 210, shade(wall, 0.35), view)}${pane(530, 70, 340, 210, shade(wall, 0.35), view)}${box(0, 0, 960, 26, shade(wall, -0.15))}${stroke("M0 46H960", shade(wall, -0.25), 7)}${repeat(6, (index) => sway(4, 0, 2.4, `${stroke(`M${100 + index * 152} 46v24`, "#f1e3c8", 5)}<circle cx="${100 + index * 152}" cy="82" r="12" fill="none" stroke="#f1e3c8" stroke-width="6"/>`))}
    ${box(190, 330, 240, 230, seat, 34)}${box(530, 330, 240, 230, seat, 34)}${box(214, 350, 192, 60, shade(seat, 0.14), 20)}${box(554, 350, 192, 60, shade(seat, 0.14), 20)}`,
  front: "",
});

/**
 * The three houses are 200, 140 and 140 wide, so one group fills exactly 480, and the next starts
 * where it ends: the first at -20, the second at 460. The 480 given to flow is this same width;
 * change both together, or the pattern no longer repeats at that step. The sky stays outside flow
 * and does not move, and the houses end at 320, below the windows.
 */
const passingStreet = `${box(0, 0, 960, 300, "#cfe8ec")}${flow(
  -70,
  480,
  repeat(
    5,
    (index) =>
      `${house(index * 480 - 20, 90, 200, "#f3cf6b", { bottom: 320 })}${house(index * 480 + 180, 60, 140, "#e7a08a", { bottom: 320, shutter: "#fbf2e2" })}${house(index * 480 + 320, 100, 140, "#f2e6d4", { bottom: 320 })}`,
  ),
)}`;

/**
 * Two moving layers give depth: the waves and sails get -24, the nearer green hills -150. Both
 * patterns repeat every 480 units and pass that width to flow, so any change to the spacing has to
 * be made in both numbers. Sun, sky and the plain water lie outside the layers and stand still.
 * The hills come last because they are closest to the window.
 */
const passingCoast = `${box(0, 0, 960, 300, "#f9dcae")}${dot(700, 150, 34, "#fff3cf")}${box(0, 190, 960, 110, "#5f9fb0")}${flow(
  -24,
  480,
  repeat(
    5,
    (index) =>
      `${stroke(`M${index * 480} 212h70M${index * 480 + 210} 226h100M${index * 480 + 360} 206h50`, "#bfe0df", 4)}${path(`M${index * 480 + 120} 204l34-40v40Z`, "#fff8ea")}`,
  ),
)}${flow(
  -150,
  480,
  repeat(
    5,
    (index) =>
      `${path(`M${index * 480} 300c60-50 150-50 210 0Z`, "#7da36a")}${path(`M${index * 480 + 230} 300c50-34 120-34 180 0Z`, "#93b274")}`,
  ),
)}`;

/**
 * A view for windows, with its moon, stars and houses between x 150 and 430. It does not fit a
 * window as it stands; the living room and the piano room each place it with their own offset
 * through at. The star heights come from the index: 84, 121, 88, 125 and 92, scattered but the
 * same on every run.
 */
const night = `${box(0, 0, 960, 540, "#2c3f66")}${dot(330, 100, 22, "#fbeec2")}${[200, 250, 300, 360, 400].map((x, index) => dot(x, 84 + ((index * 37) % 70), 2, "#fff")).join("")}${house(150, 170, 120, "#44557e", { bottom: 400 })}${house(280, 200, 150, "#3b4b73", { bottom: 400 })}`;

/**
 * The armrests follow the seat and cover its rounded ends, widening the sofa from 150–810 to
 * 110–850. All three parts reach down to 570, past the frame, so no lower edge shows. The stroke
 * at x 480 separates two cushions.
 */
const sofa = (colour: string) =>
  `${box(150, 330, 660, 240, colour, 40)}${box(110, 390, 120, 180, shade(colour, -0.1), 36)}${box(730, 390, 120, 180, shade(colour, -0.1), 36)}${stroke("M480 350V540", shade(colour, -0.12), 4)}`;

/**
 * A frame of 96 by 74 with a border of 8 around the coloured sheet. `inside` is not moved along
 * with x and y, so it has to be given in frame coordinates: for a picture at (660, 90) the middle
 * is (708, 127), which is where the living room puts its dot. Moving a picture means moving its
 * contents too.
 */
const picture = (x: number, y: number, colour: string, inside: string) =>
  `${box(x, y, 96, 74, "#7b5a42", 4)}${box(x + 8, y + 8, 80, 58, colour)}${inside}`;

/**
 * The strings are built once, when the module loads, so the constants they use must be defined
 * above. The key type is plain string: a misspelt name passes the compiler and gives undefined at
 * run time. Within an entry the order of the pieces is their depth. Repeated things are spaced by
 * index; the market's crates start 240 apart at x 24, 264, 504 and 744, each 212 wide, and their
 * odd-numbered fruits sit 9 higher in the lighter colour. The crate box follows the fruits and
 * hides their lower halves.
 */
export const PLACES: Record<string, Place> = {
  bakery: {
    back: `${box(0, 0, 960, 540, "#f7e2bd")}${box(0, 300, 960, 240, "#eac99a")}${repeat(16, (index) => stroke(`M${index * 64} 300V540`, "#dfb987", 3))}${stroke("M0 300H960M0 372H960", "#dfb987", 3)}
      ${box(50, 70, 330, 232, "#c58a58", 8)}${box(62, 82, 306, 208, "#8a5636")}${[150, 218, 286].map((y) => shelf(62, y, 306, "#c58a58")).join("")}
      ${[105, 170, 235, 305].map((x) => bread(x, 150)).join("")}${[95, 160, 225, 330].map((x) => bread(x, 218, "#c98543")).join("")}${[120, 190, 260, 320].map((x) => bread(x, 286, "#e3ad62")).join("")}
      ${pane(640, 80, 250, 170, "#fff4dd", `${box(640, 80, 250, 170, "#cbe7ea")}${cloud(720, 120, 0.5)}${house(660, 150, 90, "#e9b8a0", { rows: 1 })}${house(760, 130, 120, "#a9c7bd", { rows: 1 })}`)}
      ${lamp(420, 60, "#d4593f")}${lamp(540, 40, "#d4593f")}`,
    front: table(
      "#9c5c38",
      `${cheeseBreads(480, 452)}${cup(210, 434)}${steam(204, 424)}${plant(880, 430, "#e9a13b")}`,
    ),
  },
  "bus-stop": { back: `${bakeryFront}${busSign}${bus}`, front: "" },
  "bus-leaving": { back: `${bakeryFront}${busSign}${travel(0, 460, 3.5, bus)}`, front: "" },
  "bakery-front": {
    back: `${bakeryFront}${plant(590, 440)}${plant(782, 440)}<g transform="translate(734 400)">${stroke("M0 4v18", "#f8dc8a", 4)}${sway(2, 0, 1.4, `${dot(0, 30, 8, "#d4593f")}${stroke("M0 38v16", "#f8dc8a", 4)}`)}</g>`,
    front: "",
  },
  "lisbon-street": { back: lisbonStreet(""), front: "" },
  "tram-stop": { back: lisbonStreet(travel(-700, 0, 3, tram)), front: "" },
  tram: vehicle("#a8683f", "#c9924f", passingStreet),
  "pastry-shop": {
    back: `${box(0, 0, 960, 540, "#e8f0ea")}${repeat(60, (index) => {
      const x = (index % 15) * 64;
      const y = 250 + Math.floor(index / 15) * 64;
      return `${box(x, y, 64, 64, "#f7fbf7")}${path(`M${x + 32} ${y + 8}l24 24l-24 24l-24-24Z`, "#8fb8cf")}${dot(x + 32, y + 32, 8, "#f7fbf7")}`;
    })}${box(0, 238, 960, 12, "#4f83a3")}
      ${box(330, 60, 300, 150, "#6b4a38", 8)}${shelf(345, 130, 270, "#a87a58")}${shelf(345, 195, 270, "#a87a58")}${repeat(7, (index) => `${box(360 + index * 36, 92, 18, 38, ["#c8604a", "#e2b04a", "#5c8f62"][index % 3] ?? "", 5)}${path(`M${358 + index * 36} 178h22v17h-22Z`, "#fffaf0")}`)}
      ${pane(60, 56, 190, 150, "#fffaf0", `${box(60, 56, 190, 150, "#bfe3ec")}${house(80, 120, 70, "#f3cf6b", { rows: 1, columns: 1 })}${house(160, 100, 80, "#e7a08a", { rows: 1, columns: 1 })}`)}${lamp(740, 70, "#4f83a3")}${lamp(860, 50, "#4f83a3")}`,
    front: table(
      "#7a4a33",
      `<ellipse cx="480" cy="456" rx="86" ry="11" fill="#fffaf0"/>${[-50, -17, 17, 50].map((dx) => `${path(`M${461 + dx} 434h38l-6 20h-26Z`, "#d9974a")}<ellipse cx="${480 + dx}" cy="434" rx="19" ry="6" fill="#f7d56c"/><ellipse cx="${476 + dx}" cy="433" rx="7" ry="2.500" fill="#b5652c"/>`).join("")}${cup(260, 434)}${steam(254, 424)}`,
    ),
  },
  "lisbon-view": {
    back: `${sky("#f4a56a", "#fde3a8")}<circle cx="480" cy="236" r="92" fill="#fff1c0" opacity="0.5"/>${sway(0, 5, 40, dot(480, 236, 52, "#fff1c0"))}${cloud(180, 90, 1.1, "#f9c79a")}${cloud(770, 120, 0.9, "#f9c79a")}${box(0, 268, 960, 90, "#e79a6b")}${sway(8, 0, 5, stroke("M410 290h140M440 306h90M380 322h60M520 322h70", "#ffe7b5", 5))}
      ${stroke("M60 268V180M250 268V180M0 262H330", "#a8553f", 7)}${stroke("M-40 262C10 190 40 186 60 184C110 262 200 262 250 184C280 210 310 240 340 262", "#a8553f", 4)}
      ${repeat(12, (index) => `${box(index * 84 - 20, 350 + ((index * 29) % 40), 78, 190, ["#f2d3a0", "#e9b183", "#f7e4c3"][index % 3] ?? "")}${path(`M${index * 84 - 28} ${352 + ((index * 29) % 40)}l47-34l47 34Z`, "#b9573d")}${box(index * 84 + 6, 372 + ((index * 29) % 40), 18, 24, "#8a5a48", 2)}`)}`,
    front: `${box(0, 462, 960, 12, "#5b4a44", 5)}${repeat(25, (index) => box(index * 40 + 4, 470, 6, 70, "#5b4a44"))}`,
  },
  kitchen: {
    back: `${box(0, 0, 960, 540, "#dfe9dc")}${box(0, 330, 960, 210, "#f6f1e4")}${pane(380, 70, 220, 160, "#fffdf6", `${box(380, 70, 220, 160, "#c3dce8")}${cloud(450, 120, 0.5)}${tree(560, 260, 0.8)}`)}
      ${box(60, 60, 250, 120, "#7fa39a", 8)}${stroke("M185 66v108", "#6b8f86", 4)}${dot(172, 150, 5, "#f2d59a")}${dot(198, 150, 5, "#f2d59a")}${shelf(60, 240, 250, "#b98a62")}${repeat(5, (index) => box(78 + index * 45, 206, 26, 34, ["#d9788c", "#e9a13b", "#7d5ba6", "#5f8f5b", "#e8734a"][index] ?? "", 5))}
      ${box(690, 70, 190, 420, "#f7f4ec", 16)}${stroke("M690 210H880", "#dcd6c8", 5)}${stroke("M712 130v50M712 240v80", "#b7b0a2", 8)}${box(780, 110, 36, 44, "#f6cf60", 3)}${box(826, 128, 30, 30, "#e98a7a", 3)}${dot(798, 110, 5, "#c8503f")}`,
    front: table(
      "#b98a62",
      `${plant(480, 430, "#7d5ba6")}${cup(300, 434, "#e98a7a")}${steam(294, 424)}${cup(660, 434, "#7fa39a")}`,
    ),
  },
  "living-room": {
    back: `${box(0, 0, 960, 540, "#5d6f8f")}${pane(380, 60, 200, 170, "#e8ddc6", at(180, 10, 0.9, night))}${shelf(90, 200, 200)}${bookRow(100, 200, 12)}${picture(660, 90, "#e9b183", dot(708, 128, 14, "#fff1c0"))}${picture(780, 120, "#7fa39a", path("M788 178l28-32l18 18l14-10l20 24Z", "#dfe9dc"))}
      <circle cx="840" cy="300" r="130" fill="#ffe7a8" opacity="0.2"/>${box(836, 300, 8, 240, "#3b3440")}${path("M800 320l16-64h48l16 64Z", "#f7d98e")}${sofa("#c06a52")}`,
    front: "",
  },
  "piano-room": {
    back: `${box(0, 0, 960, 540, "#e7c9b0")}${repeat(12, (index) => stroke(`M${index * 84 + 30} 0V540`, "#dfbda2", 10))}${picture(80, 80, "#f7e4c3", `${dot(128, 112, 12, "#d9788c")}${stroke("M128 124v16", "#5c8f62", 4)}`)}${picture(200, 110, "#b7cfd6", path("M208 168l30-30l20 18l16-8l6 20Z", "#6d9c63"))}
      ${pane(720, 60, 160, 170, "#fff4e0", at(560, 10, 0.9, night))}${lamp(480, 50, "#d9788c")}
      ${box(300, 210, 360, 300, "#5a3528", 12)}${box(284, 200, 392, 22, "#754736", 6)}${box(420, 236, 120, 80, "#fffaf0", 3)}${stroke("M436 254h88M436 270h88M436 286h60", "#b9a896", 3)}${box(290, 350, 380, 26, "#fffaf0")}${repeat(18, (index) => stroke(`M${311 + index * 20} 350v26`, "#cfc6b8", 2))}${repeat(12, (index) => box(306 + index * 30, 350, 10, 15, "#2c2424"))}${box(284, 376, 392, 16, "#754736", 4)}`,
    front: "",
  },
  market: {
    back: `${sky("#bfe3ec", "#fdf0d2")}${house(-20, 100, 210, "#e9b183", { rows: 3, columns: 3 })}${house(190, 140, 180, "#f3dca6", { shutter: "#4f8a6a" })}${house(600, 120, 170, "#d98b74", { rows: 3 })}${house(770, 90, 210, "#f2e6d4", { columns: 3, shutter: "#3f7f8c" })}${tree(480, 420, 1.2)}
      ${box(70, 130, 14, 410, "#8a5a3c")}${box(876, 130, 14, 410, "#8a5a3c")}${awning(50, 96, 860, "#3d8b78")}${sway(3, 0, 4, `${stroke("M250 150v30", "#8a5a3c", 3)}${path("M230 180c0 40 40 40 40 0Z", "#f0c04c")}`)}`,
    front: `${box(0, 474, 960, 66, "#9a6a45")}${[
      ["#d8412f", "#e85d45"],
      ["#f29a2e", "#f6b04a"],
      ["#7fa650", "#97bb64"],
      ["#f0c93c", "#f7da66"],
    ]
      .map(
        ([dark = "", light = ""], crate) =>
          `${repeat(9, (index) => dot(44 + crate * 240 + index * 22, 458 - (index % 2) * 9, 15, index % 2 ? light : dark))}${box(24 + crate * 240, 462, 212, 60, "#c9965f", 5)}${stroke(`M${30 + crate * 240} 492h200`, "#b07f4b", 4)}`,
      )
      .join("")}`,
  },
  plaza: {
    back: `${sky("#b4dff0", "#fff1cf")}${cloud(200, 80, 1)}${cloud(700, 60, 0.8)}${house(-20, 130, 200, "#f3cf8b", { columns: 3, shutter: "#b9573d" })}${house(180, 90, 160, "#e7a08a", { rows: 4 })}${house(620, 100, 170, "#f2e6d4", { rows: 4, shutter: "#3d8b78" })}${house(790, 140, 200, "#d9b36a", { columns: 3 })}${box(0, 420, 960, 120, "#e8d3ae")}${tree(130, 470, 1.3)}${tree(840, 470, 1.4, "#7fa650")}
      ${path("M380 430h200l-26 44H406Z", "#b8aa98")}<ellipse cx="480" cy="430" rx="104" ry="16" fill="#7fbccb"/>${box(470, 330, 20, 100, "#b8aa98")}${path("M430 340h100c-8 26-92 26-100 0Z", "#c9bcab")}${sway(0, 4, 1.1, stroke("M480 322c-30-34-56-6-60 30M480 322c30-34 56-6 60 30", "#d9f1f4", 6))}`,
    front: "",
  },
  shop: {
    back: `${box(0, 0, 960, 540, "#f4dfc4")}${box(40, 60, 880, 16, "#8a5636", 5)}${repeat(8, (index) => sway(3, 0, 3 + (index % 3), `${stroke(`M${110 + index * 106} 70v24`, "#6b4a38", 4)}${path(`M${110 + index * 106} 92c34 16 40 70 14 100c-10 12-20 12-30 0c-24-32-16-84 16-100Z`, index % 2 ? "#a8483a" : "#bd5a45")}${path(`M${112 + index * 106} 190l-4 24h10Z`, "#f7ead2")}`))}
      ${box(250, 350, 460, 20, "#9c5c38", 6)}${box(280, 368, 18, 172, "#7d4a2e")}${box(662, 368, 18, 172, "#7d4a2e")}
      <g transform="translate(480 520)">${sway(0, 2, 0.8, `${path("M-60 20c-10-60 20-84 60-84s70 24 60 84Z", "#fffdf8")}${dot(0, -86, 34, "#fffdf8")}${path("M-34-100c-22 4-24 40-12 48c12-6 18-24 22-44Z", "#2f2724")}${path("M34-100c22 4 24 40 12 48c-12-6-18-24-22-44Z", "#f0e6da")}${dot(-12, -90, 4, "#2f2724")}${dot(12, -90, 4, "#2f2724")}<ellipse cx="0" cy="-78" rx="7" ry="5" fill="#2f2724"/>${stroke("M-8-68c4 5 12 5 16 0", "#2f2724", 3)}`)}</g>`,
    front: "",
  },
  flat: {
    back: `${box(0, 0, 960, 540, "#f3d9a8")}${box(0, 380, 960, 160, "#e2b985")}${pane(370, 60, 220, 190, "#fffaf0", `${box(370, 60, 220, 190, "#b4dff0")}${house(380, 150, 90, "#e7a08a", { rows: 1 })}${house(480, 120, 110, "#f2e6d4", { rows: 1 })}`)}${path("M340 44h50c0 90-10 170-34 220h-24Z", "#d96f52")}${path("M620 44h-50c0 90 10 170 34 220h24Z", "#d96f52")}
      ${box(80, 110, 170, 400, "#a3623f", 6)}${box(98, 130, 134, 130, "#b87a52", 4)}${box(98, 280, 134, 190, "#b87a52", 4)}${dot(104, 330, 8, "#f2c14e")}${shelf(690, 170, 200)}${bookRow(700, 170, 9)}${plant(860, 160, "#37618e")}${shelf(690, 270, 200)}${bookRow(740, 270, 9)}`,
    front: table(
      "#8f5a3c",
      `<g transform="rotate(-6 480 450)">${box(430, 438, 100, 26, "#fffdf6", 2)}${stroke("M430 440l50 14l50-14", "#d8cdb8", 3)}</g>${cup(680, 434, "#3f7f8c")}${steam(674, 424)}`,
    ),
  },
  cinema: {
    back: `${box(0, 0, 960, 540, "#3a1f2c")}${path("M480 60L0 540H960Z", "#f9e3a6")}<rect width="960" height="540" fill="#3a1f2c" opacity="0.86"/>${box(230, 50, 500, 230, "#f6e7c1", 6)}<g data-flicker="">${path("M230 230c120-30 180 10 280-10s160 0 220-14v74H230Z", "#8fb3b0")}${dot(620, 110, 24, "#fff8e0")}${sway(26, 3, 16, `${path("M400 216h96l-16 26h-64Z", "#7a4a3c")}${path("M446 212V134l44 70Z", "#d0695a")}`)}</g>
      ${path("M0 0h200c20 150-20 260-70 400H0Z", "#8f2f38")}${path("M960 0H760c-20 150 20 260 70 400h130Z", "#8f2f38")}${stroke("M60 0c10 140-10 260-30 380M130 0c12 140-14 240-50 360M900 0c-10 140 10 260 30 380M830 0c-12 140 14 240 50 360", "#74232d", 8)}
      ${repeat(9, (index) => `${box(index * 112 - 30, 330, 96, 120, "#a53a40", 26)}`)}${repeat(9, (index) => `${box(index * 112 + 20, 400, 104, 150, "#8a2c35", 28)}`)}`,
    front: `${repeat(9, (index) => `${box(index * 118 - 40, 488, 108, 90, "#6a1f2a", 28)}`)}`,
  },
  platform: {
    back: `${sky("#cfe6ea", "#fdf0d8")}${hills("#cddcb4")}${house(60, 210, 120, "#e9b8a0", { rows: 2, bottom: 420 })}${house(190, 240, 90, "#f3dca6", { rows: 1, bottom: 420 })}${tree(700, 420, 1.1)}${tree(800, 420, 0.9, "#7fa650")}
      ${box(0, 0, 960, 54, "#3f6f73")}${path("M0 54h960l-60 34H60Z", "#2f575b")}${[130, 820].map((x) => `${box(x, 60, 18, 400, "#4d7d80")}${path(`M${x - 50} 88h118l-50 40h-18Z`, "#4d7d80")}`).join("")}
      ${stroke("M480 86v26", "#2f575b", 6)}${dot(480, 154, 44, "#2f575b")}${dot(480, 154, 36, "#fffaf0")}${stroke("M480 154v-24M480 154l16 10", "#2f2724", 5)}
      ${box(0, 400, 960, 140, "#d8c9b4")}${box(0, 400, 960, 10, "#f4c64e")}
      <g transform="translate(480 470)">${box(-50, -70, 100, 130, "#3472a8", 14)}${stroke("M-22-70v-34h44v34", "#2c4f70", 7)}${stroke("M-28-50v90M0-50v90M28-50v90", "#2a6294", 5)}</g>`,
    front: "",
  },
  train: vehicle("#3f6f73", "#d9634c", passingCoast),
};
