/** The drawn people: flat shapes, seen from the waist up. The origin is the middle of the waist. */

export interface Look {
  /**
   * Must be written as a hash and six hex digits, because shade cuts the string at fixed
   * positions. The short three-digit form would leave its last slice empty and turn the channel
   * into NaN.
   */
  skin: string;
  /**
   * Base for several tones: the back hair is usually a darker shade of it, the eyebrows are
   * darkened from it, and beards use it unchanged.
   */
  hair: string;
  /**
   * Each style has its own case in hairInFront, which has no default branch, so a new style needs
   * a case there. In hairBehind, "short", "wave" and "cropped" share the default cap.
   */
  style: "long" | "bob" | "bun" | "curly" | "short" | "wave" | "tail" | "thin" | "cropped";
  /**
   * Main garment colour. With "vest" it covers the waistcoat panel alone, and the sleeves take
   * `second` instead.
   */
  top: string;
  /**
   * Left out, the person gets a plain top with seams and a round neckline from the default branch
   * of clothes.
   */
  wear?: "shirt" | "apron" | "cardigan" | "jacket" | "stripes" | "hoodie" | "vest";
  /**
   * One colour with several uses: apron, stripes, cords or the layer underneath, and also the
   * backpack, scarf or headphones. A person with a hoodie and headphones therefore gets both cords
   * and headphones in this colour. Left out, it falls back to the same cream in clothes, extras
   * and the vest sleeve.
   */
  second?: string;
  glasses?: boolean;
  /**
   * "full" also changes the colour of the closed mouth, while "moustache" moves the mouth down by
   * 4 units.
   */
  beard?: "full" | "moustache";
  /**
   * Adds wrinkles and makes the eyebrows less dark. It does not grey the hair, so `hair` has to
   * carry that itself.
   */
  old?: boolean;
  /**
   * A person can have one of these. Headphones and earrings move with the head, the backpack and
   * scarf stay with the body.
   */
  extra?: "backpack" | "headphones" | "scarf" | "earrings";
}

/**
 * Near-black shared by the eyes, the glasses and the closed mouth, except where a full beard
 * surrounds that mouth.
 */
const INK = "#33251f";

/** A darker or lighter shade of a colour. */
export function shade(colour: string, amount: number): string {
  // Reads red, green and blue from positions 1, 3 and 5, so "#a86b45" becomes 168, 107 and 69.
  const channels = [1, 3, 5].map((at) => Number.parseInt(colour.slice(at, at + 2), 16));
  // A negative amount pulls the channels towards black, any other towards white. Zero also picks
  // 255, but a distance multiplied by zero changes nothing.
  const target = amount < 0 ? 0 : 255;
  // The size of the amount is the share of the way to the target, so it has to stay between -1 and
  // 1 or channels leave the range 0 to 255. With -0.16, "#a86b45" gives 141, 90 and 58, hence
  // "#8d5a3a". The padding keeps a channel below 16 at two digits; without it the colour string
  // would be too short.
  return `#${channels
    .map((value) => Math.round(value + (target - value) * Math.abs(amount)))
    .map((value) => value.toString(16).padStart(2, "0"))
    .join("")}`;
}

/**
 * Back layer of the hair, which drawPerson paints before the neck, clothes and face so that they
 * cover its middle. It does not receive `facing`, so a ponytail hangs on the right whichever way
 * the person looks.
 */
function hairBehind({ style, hair }: Look): string {
  // The darker tone sets this layer apart from the front hair, which uses the plain colour.
  const dark = shade(hair, -0.18);
  switch (style) {
    case "long":
      return `<path fill="${dark}" d="M-58-222C-66-300 66-300 58-222C62-170 74-140 66-104C40-92-40-92-66-104C-74-140-62-170-58-222Z"/>`;
    case "bob":
      return `<path fill="${dark}" d="M-60-226C-66-302 66-302 60-226C64-196 62-176 54-164C30-156-30-156-54-164C-62-176-64-196-60-226Z"/>`;
    case "bun":
      return `<circle cx="0" cy="-296" r="25" fill="${dark}"/><path fill="${dark}" d="M-53-214C-60-296 60-296 53-214Z"/>`;
    case "tail":
      return `<path fill="${dark}" d="M30-270C92-282 96-196 74-148C66-176 58-212 36-236Z"/><path fill="${dark}" d="M-53-214C-60-296 60-296 53-214Z"/>`;
    // Eight overlapping circles, given as centre x, centre y and radius, form the mass of curls;
    // hairInFront adds four smaller ones for the fringe.
    case "curly":
      return [
        [-50, -232, 27],
        [-44, -262, 29],
        [-18, -284, 30],
        [16, -286, 30],
        [44, -264, 29],
        [52, -232, 27],
        [-54, -204, 22],
        [55, -204, 22],
      ]
        .map(([x, y, r]) => `<circle cx="${x}" cy="${y}" r="${r}" fill="${dark}"/>`)
        .join("");
    // Keeps the plain colour, so it matches the side patches that hairInFront draws for the same
    // style.
    case "thin":
      return `<path fill="${hair}" d="M-54-206C-62-246-46-262-38-262L38-262C46-262 62-246 54-206Z"/>`;
    default:
      return `<path fill="${dark}" d="M-51-208C-58-290 58-290 51-208Z"/>`;
  }
}

/**
 * Front layer, painted after the face so that it covers the top of the forehead. Its outlines must
 * stay aligned with the skull path in drawPerson, which spans x from -48 to 48.
 */
function hairInFront({ style, hair }: Look): string {
  // Used for the highlight strokes of "bun" and "wave"; the other styles ignore it.
  const light = shade(hair, 0.1);
  switch (style) {
    case "long":
      return `<path fill="${hair}" d="M-52-206C-64-308 64-308 52-206C50-236 32-256 6-262C-4-244-36-240-52-206Z"/>`;
    case "bob":
      return `<path fill="${hair}" d="M-54-196C-68-314 68-314 54-196C52-224 48-238 42-246C14-238-20-240-42-246C-48-238-52-224-54-196Z"/>`;
    case "bun":
      return `<path fill="${hair}" d="M-51-212C-60-306 60-306 51-212C48-240 26-258 0-260C-26-258-48-240-51-212Z"/><path fill="none" stroke="${light}" stroke-width="3" stroke-linecap="round" d="M-16-276C-6-280 8-280 18-276"/>`;
    case "tail":
      return `<path fill="${hair}" d="M-51-210C-62-308 62-308 51-210C48-238 34-254 14-262C-10-246-40-244-51-210Z"/>`;
    case "curly":
      return [
        [-36, -262, 19],
        [-12, -270, 21],
        [14, -270, 21],
        [37, -261, 18],
      ]
        .map(([x, y, r]) => `<circle cx="${x}" cy="${y}" r="${r}" fill="${hair}"/>`)
        .join("");
    case "wave":
      return `<path fill="${hair}" d="M-51-214C-62-272-40-300 4-296C46-304 62-262 51-214C48-232 42-244 34-250C10-240-18-248-30-256C-40-246-48-236-51-214Z"/><path fill="none" stroke="${light}" stroke-width="3" stroke-linecap="round" d="M-22-280C-6-288 14-286 26-278"/>`;
    case "short":
      return `<path fill="${hair}" d="M-51-216C-60-306 60-306 51-216C47-236 42-246 34-252C12-258-14-258-34-252C-42-246-47-236-51-216Z"/>`;
    case "cropped":
      return `<path fill="${hair}" d="M-50-220C-58-300 58-300 50-220C44-248 26-260 0-260C-26-260-44-248-49-222Z"/>`;
    // Two separate patches at the temples leave the crown bare, so the skull painted earlier shows
    // between them.
    case "thin":
      return `<path fill="${hair}" d="M-50-200C-58-226-52-246-42-252C-44-232-46-218-50-200ZM50-200C58-226 52-246 42-252C44-232 46-218 50-200Z"/>`;
  }
}

/**
 * Builds the torso in paint order, where later shapes cover earlier ones. The variants reuse the
 * same silhouette, neckline and seams, and differ in which colour fills the body and what lies on
 * top.
 */
function clothes(look: Look): string {
  const { top, skin, wear, second = "#fbf6ec" } = look;
  const dark = shade(top, -0.14);
  // Silhouette from just below the waist, y 6, up to the shoulders at y -140. Heights are negative
  // because y grows downwards from the waist. The side edges fit the arm in drawPerson, so a
  // change of width affects both.
  const body = `M-98 6C-102-84-92-124-40-140C-20-146 20-146 40-140C92-124 102-84 98 6Z`;
  // A patch of skin colour that acts as the neckline. It has to follow the fill of the body, which
  // would otherwise hide it.
  const neck = `<path fill="${skin}" d="M-18-150C-19-146-23-144-29-142C-21-114 21-114 29-142C23-144 19-146 18-150Z"/>`;
  const seams = `<path fill="none" stroke="${dark}" stroke-width="4" stroke-linecap="round" d="M-66-62C-68-36-68-16-68 4M66-62C68-36 68-16 68 4"/>`;
  const base = `<path fill="${top}" d="${body}"/>`;
  switch (wear) {
    case "shirt":
      return `${base}${seams}<path fill="${skin}" d="M-18-150C-19-146-22-145-26-143L0-112L26-143C22-145 19-146 18-150Z"/><path fill="${shade(top, 0.25)}" d="M-27-146L-2-112L-18-98L-40-138ZM27-146L2-112L18-98L40-138Z"/><path stroke="${dark}" stroke-width="3" d="M0-108V6"/>`;
    case "apron":
      return `${base}${seams}${neck}<path fill="${second}" d="M-44 6V-72C-20-64 20-64 44-72V6Z"/><path fill="none" stroke="${second}" stroke-width="9" d="M-38-70L-32-138M38-70L32-138"/>`;
    // The whole body is first filled with `second` as the garment underneath, then two open fronts
    // in `top` leave a strip of it visible down the middle. "jacket" works the same way and adds
    // dark lapels.
    case "cardigan":
      return `<path fill="${second}" d="${body}"/>${neck}<path fill="${top}" d="M-98 6C-102-84-92-124-40-140L-28-143C-30-90-22-40-20 6ZM98 6C102-84 92-124 40-140L28-143C30-90 22-40 20 6Z"/>${seams}`;
    case "jacket":
      return `<path fill="${second}" d="${body}"/>${neck}<path fill="${top}" d="M-98 6C-102-84-92-124-40-140L-24-144C-26-100-10-60-8 6ZM98 6C102-84 92-124 40-140L24-144C26-100 10-60 8 6Z"/><path fill="${dark}" d="M-24-144L-46-134L-40-92L-14-66C-24-90-27-120-24-144ZM24-144L46-134L40-92L14-66C24-90 27-120 24-144Z"/>${seams}`;
    case "stripes":
      return `${base}<g fill="none" stroke="${second}" stroke-width="9"><path d="M-92-84C-40-70 40-70 92-84M-97-54C-40-40 40-40 97-54M-99-24C-40-10 40-10 99-24"/></g>${seams}${neck}`;
    // The hood goes before the body, so the shoulders cover its lower edge and it appears to lie
    // behind the neck.
    case "hoodie":
      return `<path fill="${dark}" d="M-58-132C-50-166 50-166 58-132C30-108-30-108-58-132Z"/>${base}${seams}<path fill="${skin}" d="M-18-150C-19-146-22-145-26-143C-17-118 17-118 26-143C22-145 19-146 18-150Z"/><path fill="none" stroke="${second}" stroke-width="4" stroke-linecap="round" d="M-14-122V-88M14-122V-92"/>`;
    // Skips the shared base and seams: `second` fills the torso as a shirt, and `top` is laid over
    // it as a panel with a deep V. drawPerson colours the sleeve to match this shirt.
    case "vest":
      return `<path fill="${second}" d="${body}"/><path fill="${skin}" d="M-18-150C-19-146-22-145-26-143L0-118L26-143C22-145 19-146 18-150Z"/><path fill="${shade(second, -0.08)}" d="M-26-146L-2-116L-16-104L-38-139ZM26-146L2-116L16-104L38-139Z"/><path fill="${top}" d="M-58 6C-62-60-60-110-44-138L0-74L44-138C60-110 62-60 58 6Z"/>`;
    default:
      return `${base}${seams}${neck}`;
  }
}

/**
 * Draws in the same coordinates as the body, so the result can go into the body or the head group
 * without a transform. Without an extra it returns an empty string, which adds nothing to the
 * markup.
 */
function extras({ extra, second = "#fbf6ec" }: Look): string {
  switch (extra) {
    case "backpack":
      return `<path fill="none" stroke="${second}" stroke-width="13" stroke-linecap="round" d="M-56-132C-50-96-52-50-54 4M56-132C50-96 52-50 54 4"/>`;
    case "scarf":
      return `<path fill="${second}" d="M-42-150C-20-128 20-128 42-150C52-132 44-118 30-112L34-52L8-52L10-108C-18-106-46-112-42-150Z"/><path stroke="${shade(second, -0.15)}" stroke-width="4" d="M10-66H33"/>`;
    case "headphones":
      return `<path fill="none" stroke="${second}" stroke-width="11" d="M-56-222C-64-330 64-330 56-222"/><rect x="-68" y="-242" width="22" height="44" rx="10" fill="${shade(second, -0.2)}"/><rect x="46" y="-242" width="22" height="44" rx="10" fill="${shade(second, -0.2)}"/>`;
    // The gold is fixed, so `second` has no effect on earrings.
    case "earrings":
      return `<circle cx="-49" cy="-196" r="5" fill="#f2b632"/><circle cx="49" cy="-196" r="5" fill="#f2b632"/>`;
    default:
      return "";
  }
}

/**
 * One person. `facing` is 1 for a look to the right and -1 to the left. Groups with the classes "head", "eyes",
 * "mouth-0" to "mouth-2" and "arm" are what the film moves.
 */
export function drawPerson(look: Look, facing: 1 | -1): string {
  const { skin, old, glasses, beard, hair } = look;
  const dark = shade(skin, -0.16);
  // The features slide 9 units towards the side the person looks to while the outline of the head
  // stays put, which makes a flat face seem turned.
  const turn = facing * 9;
  const brow = old ? shade(hair, -0.1) : shade(hair, -0.3);
  // The position in this list becomes the number in the class name: 0 is closed, 1 slightly open,
  // 2 wide open with teeth. The first starts visible and the others start with display none, so
  // reordering changes what the film shows. Under a full beard the closed line is near skin
  // colour, because ink would be hard to see on dark hair.
  const mouths = [
    `<path fill="none" stroke="${beard === "full" ? shade(skin, -0.05) : INK}" stroke-width="3.6" stroke-linecap="round" d="M-12-2C-6 5 6 5 12-2"/>`,
    `<ellipse cy="1" rx="8" ry="5" fill="#7c2f2c"/>`,
    `<path fill="#7c2f2c" d="M-13-5C-5-3 5-3 13-5C13 8 6 13 0 13C-6 13-13 8-13-5Z"/><path fill="#fff" d="M-10-4C-4-2.500 4-2.500 10-4L9 0H-9Z"/>`,
  ];
  // A single ear sits on the side away from the look and precedes the skull, which hides its inner
  // half; facing right puts it at x -48. Everything inside the inner group is shifted by `turn`.
  // The full beard cancels that shift with the opposite translation, since it must follow the jaw
  // rather than the features. The eyes scale or turn around their own height, y -224. Glasses come
  // last to lie over the eyes, with the longer side piece reaching towards the visible ear.
  const face = `
    <ellipse cx="${-facing * 48}" cy="-216" rx="9" ry="13" fill="${dark}"/>
    <path fill="${skin}" d="M-48-226C-50-290 50-290 48-226C48-184 26-162 0-162C-26-162-48-184-48-226Z"/>
    <g transform="translate(${turn} 0)">
      <g fill="#e2634f" opacity="0.22"><circle cx="-27" cy="-203" r="10"/><circle cx="27" cy="-203" r="10"/></g>
      ${beard === "full" ? `<path fill="${hair}" transform="translate(${-turn} 0)" d="M-48-214C-46-176-28-156 0-156C28-156 46-176 48-214C40-200 30-204 18-206C8-210-8-210-18-206C-30-204-40-200-48-214Z"/>` : ""}
      <g class="eyes" style="transform-origin:0 -224px"><ellipse cx="-18" cy="-224" rx="4.600" ry="6" fill="${INK}"/><ellipse cx="18" cy="-224" rx="4.600" ry="6" fill="${INK}"/></g>
      <path fill="none" stroke="${brow}" stroke-width="4" stroke-linecap="round" d="M-26-238C-22-242-15-242-11-239M11-239C15-242 22-242 26-238"/>
      <path fill="none" stroke="${dark}" stroke-width="3.600" stroke-linecap="round" d="M${facing * 2}-216C${facing * 8}-208 ${facing * 7}-204 0-204"/>
      ${old ? `<path fill="none" stroke="${dark}" stroke-width="2.600" stroke-linecap="round" d="M-31-216L-36-213M31-216L36-213M-22-200C-24-194-23-190-21-186M22-200C24-194 23-190 21-186"/>` : ""}
      ${beard === "moustache" ? `<path fill="${hair}" d="M0-200C-8-204-22-200-24-190C-12-190-4-192 0-195C4-192 12-190 24-190C22-200 8-204 0-200Z"/>` : ""}
      <g transform="translate(0 ${beard === "moustache" ? -183 : -187})">
        ${mouths.map((mouth, index) => `<g class="mouth-${index}"${index ? ' style="display:none"' : ""}>${mouth}</g>`).join("")}
      </g>
      ${glasses ? `<g fill="#fff" fill-opacity="0.18" stroke="${INK}" stroke-width="3"><circle cx="-18" cy="-224" r="14"/><circle cx="18" cy="-224" r="14"/><path fill="none" d="M-4-226C-2-229 2-229 4-226M${-facing * 32}-226L${-facing * 50}-230M${facing * 32}-226L${facing * 37}-227"/></g>` : ""}
    </g>`;
  // Repeats the fallback colour of clothes, so change both together or a vest without `second`
  // gets sleeves that differ from its shirt.
  const sleeve = look.wear === "vest" ? (look.second ?? "#fbf6ec") : look.top;
  // One raised arm on the side the person faces, made of thick round-ended strokes: down to the
  // elbow near y 0, then up to the hand at y -78. Multiplying x by `facing` mirrors it, and the
  // origin at 78 or -78 mirrors the pivot too, so a rotation swings from the upper arm on either
  // side.
  const arm = `<g class="arm" style="transform-origin:${facing * 78}px -34px">
      <path fill="none" stroke="${shade(sleeve, -0.1)}" stroke-width="34" stroke-linecap="round" d="M${facing * 80}-40L${facing * 62} 0"/>
      <path fill="none" stroke="${shade(sleeve, 0.06)}" stroke-width="30" stroke-linecap="round" d="M${facing * 64} 0L${facing * 96}-52"/>
      <path fill="none" stroke="${skin}" stroke-width="20" stroke-linecap="round" d="M${facing * 99}-58L${facing * 104}-70"/>
      <circle cx="${facing * 106}" cy="-78" r="14" fill="${skin}"/>
    </g>`;
  // These two have to sit in the front head group to follow its movement; left with the body, they
  // would come loose when the head moves.
  const onHead = look.extra === "headphones" || look.extra === "earrings";
  // The order is the depth, from back hair to arm. The head is split into two groups with the same
  // class because neck and clothes lie between them, so any movement must be applied to both or
  // the back hair separates from the face.
  return `<g class="body">
    <g class="head">${hairBehind(look)}</g>
    <path fill="${skin}" d="M-18-176H18V-140C10-128-10-128-18-140Z"/><path fill="${dark}" d="M-18-176H18V-161C10-149-10-149-18-161Z"/>
    ${clothes(look)}
    ${onHead ? "" : extras(look)}
    <g class="head">${face}${hairInFront(look)}${onHead ? extras(look) : ""}</g>
    ${arm}
  </g>`;
}

/** How everyone looks, by series and name. */
export const LOOKS: Record<string, Record<string, Look>> = {
  "padaria-da-esquina": {
    Lia: {
      skin: "#a86b45",
      hair: "#2e1c17",
      style: "curly",
      top: "#e9a13b",
      wear: "apron",
      extra: "earrings",
    },
    Rafa: {
      skin: "#e0aa80",
      hair: "#4a2d1f",
      style: "wave",
      top: "#3f7f8c",
      second: "#24505a",
      extra: "backpack",
    },
    Célia: {
      skin: "#b57a52",
      hair: "#d9d4cd",
      style: "bun",
      top: "#c9574b",
      wear: "apron",
      glasses: true,
      old: true,
    },
  },
  "lisboa-a-pe": {
    Inês: {
      skin: "#edbd96",
      hair: "#5b3422",
      style: "long",
      top: "#f4efe4",
      wear: "stripes",
      second: "#2f6a9e",
    },
    Tomás: {
      skin: "#dca27a",
      hair: "#2f211c",
      style: "short",
      top: "#e3b23c",
      wear: "jacket",
      beard: "full",
    },
    Joaquim: {
      skin: "#e3ae88",
      hair: "#cfcac3",
      style: "thin",
      top: "#7a3e3a",
      wear: "vest",
      beard: "moustache",
      old: true,
    },
  },
  "flat-twelve": {
    Maya: {
      skin: "#c98d62",
      hair: "#1f1a1e",
      style: "bob",
      top: "#7d5ba6",
      wear: "cardigan",
      second: "#f6d9c9",
    },
    Ben: { skin: "#f1c6a4", hair: "#b5582c", style: "wave", top: "#5f8f5b", wear: "hoodie", glasses: true },
    Rose: {
      skin: "#f0c9ad",
      hair: "#e9e6e1",
      style: "bob",
      top: "#d9788c",
      wear: "cardigan",
      old: true,
      extra: "earrings",
    },
  },
  "la-plaza": {
    Carmen: {
      skin: "#dfa67c",
      hair: "#8f8a86",
      style: "bun",
      top: "#3d8b78",
      wear: "apron",
      old: true,
      extra: "earrings",
    },
    Pablo: { skin: "#d99b70", hair: "#2a1c18", style: "cropped", top: "#e4604a", wear: "shirt" },
    Marta: { skin: "#eab68f", hair: "#7b3b22", style: "tail", top: "#f0c04c", glasses: true },
    Diego: { skin: "#c58a60", hair: "#241917", style: "curly", top: "#37618e", wear: "stripes" },
  },
  "a-ultima-sessao": {
    Clara: {
      skin: "#8f5a3c",
      hair: "#1d1413",
      style: "tail",
      top: "#c8503f",
      wear: "jacket",
      second: "#f3e2c7",
    },
    Antônio: {
      skin: "#d9a37c",
      hair: "#d8d3cb",
      style: "thin",
      top: "#5b4a6f",
      wear: "vest",
      beard: "moustache",
      old: true,
      glasses: true,
    },
  },
  "malas-trocadas": {
    Nina: {
      skin: "#f0c09a",
      hair: "#3a2420",
      style: "bob",
      top: "#e8734a",
      wear: "jacket",
      second: "#fff4e0",
      extra: "scarf",
    },
    Miguel: {
      skin: "#a96f4b",
      hair: "#211714",
      style: "cropped",
      top: "#4c7a5d",
      wear: "shirt",
      beard: "full",
    },
  },
  "papo-de-domingo": {
    Bia: {
      skin: "#b87a50",
      hair: "#2b1a16",
      style: "long",
      top: "#f2b33d",
      extra: "headphones",
      second: "#2f6f73",
    },
    Caio: {
      skin: "#e7b58d",
      hair: "#6b4128",
      style: "wave",
      top: "#d9634c",
      wear: "hoodie",
      extra: "headphones",
      second: "#f7ead2",
    },
  },
  "entre-linhas": {
    Helena: {
      skin: "#eebf9b",
      hair: "#8c3d28",
      style: "bob",
      top: "#24495e",
      wear: "cardigan",
      second: "#e8d6bd",
      extra: "earrings",
    },
    Duarte: {
      skin: "#d39c74",
      hair: "#3c3836",
      style: "short",
      top: "#a85c45",
      wear: "shirt",
      glasses: true,
      beard: "full",
    },
  },
};
