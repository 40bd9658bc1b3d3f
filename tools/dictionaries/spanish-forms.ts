/** Inflected forms of Spanish words. Irregular verbs are described in a list, all else follows rules. */

/** The six persons of a tense, from "yo" to "ellos". */
type Persons = string[];

/**
 * spanishFormsOf collects the values of all fields except the participle, so a field added here
 * adds forms to look up.
 */
export interface SpanishVerb {
  present: Persons;
  past: Persons;
  imperfect: Persons;
  future: Persons;
  conditional: Persons;
  subjunctive: Persons;
  pastSubjunctive: Persons;
  /**
   * The forms for "tú" and "vosotros", such as habla and hablad.
   */
  imperative: string[];
  gerund: string;
  participle: string;
}

export interface SpanishForms {
  /** Infinitive to what is irregular, such as { change: "e>ie", yo: "tengo" }. */
  verbs: Map<string, Record<string, string>>;
  /** Base form to forms that follow no rule. */
  others: Map<string, string[]>;
}

export function parseSpanishForms(text: string): SpanishForms {
  const forms: SpanishForms = { verbs: new Map(), others: new Map() };
  for (const line of text.split("\n")) {
    if (!line.trim() || line.startsWith("#")) continue;
    const [base = "", ...notes] = line.trim().split(" ");
    if (notes[0] === "<") {
      forms.others.set(base, notes.slice(1));
    } else {
      // A note without "=" is a change of vowel: "tener e>ie yo=tengo" gives { change: "e>ie", yo:
      // "tengo" }. A verb without notes still gets an entry and counts as irregular.
      const fields = notes.map((note) => (note.includes("=") ? note.split("=") : ["change", note]));
      forms.verbs.set(base, Object.fromEntries(fields));
    }
  }
  return forms;
}

const list = (text: string): string[] => text.split(" ");

/**
 * The place of an ending is its person, from 0 for "yo" to 5 for "ellos".
 */
const ENDINGS = {
  ar: {
    present: list("o as a amos áis an"),
    past: list("é aste ó amos asteis aron"),
    imperfect: list("aba abas aba ábamos abais aban"),
    subjunctive: list("e es e emos éis en"),
  },
  er: {
    present: list("o es e emos éis en"),
    past: list("í iste ió imos isteis ieron"),
    imperfect: list("ía ías ía íamos íais ían"),
    subjunctive: list("a as a amos áis an"),
  },
  ir: {
    present: list("o es e imos ís en"),
    past: list("í iste ió imos isteis ieron"),
    imperfect: list("ía ías ía íamos íais ían"),
    subjunctive: list("a as a amos áis an"),
  },
};
/**
 * For pasts with a stem of their own, without accents: tuv gives tuve, tuviste, tuvo.
 */
const STRONG_PAST = list("e iste o imos isteis ieron");
/**
 * These follow the whole infinitive or its irregular future stem, in all three conjugations.
 */
const FUTURE = list("é ás á emos éis án");

/** Joins a stem and an ending so that the sound of the infinitive stays: busc + é = busqué, le + ió = leyó. */
function join(stem: string, ending: string, conjugation: "ar" | "er" | "ir"): string {
  const front = /^[eéií]/.test(ending);
  if (conjugation === "ar") {
    if (!front) return stem + ending;
    // The z has to come last: cruz + é gives crucé, but an earlier change to c would be caught by
    // the first step and end in qu.
    return stem.replace(/c$/, "qu").replace(/g$/, "gu").replace(/z$/, "c") + ending;
  }
  const softened: Record<string, string> = { gu: "g", g: "j", c: "z" };
  // Before a and o the spelling changes the other way: sigu + o = sigo, cog + o = cojo, venc + o =
  // venzo.
  if (!front) return stem.replace(/gu$|g$|c$/, (end) => softened[end] ?? end) + ending;
  // After a vowel an unstressed i becomes y between vowels, else it takes an accent: le + iste =
  // leíste. The y has to be tested first, as "ió" also fits the second pattern.
  if (/[aeo]$/.test(stem)) {
    if (/^i[óe]/.test(ending)) return `${stem}y${ending.slice(1)}`;
    if (/^i/.test(ending)) return `${stem}í${ending.slice(1)}`;
  }
  return stem + ending;
}

/**
 * Builds all tenses by rule, with the verb's notes taking precedence; a verb without notes counts
 * as regular. The infinitive must end in -ar, -er, -ir or -ír, since there are no endings for
 * others.
 */
export function conjugate(infinitive: string, verbs: SpanishForms["verbs"]): SpanishVerb {
  const notes = verbs.get(infinitive) ?? {};
  // Verbs such as oír follow the pattern of -ir.
  const conjugation = infinitive.slice(-2).replace("í", "i") as "ar" | "er" | "ir";
  const endings = ENDINGS[conjugation];
  const stem = infinitive.slice(0, -2);
  const [from = "", to = ""] = (notes.change ?? "").split(">");
  const change = (vowel: string): string => {
    // The last match is the one to change: empez with "e>ie" becomes empiez. Without a note the
    // stem stays as it is.
    const place = notes.change ? stem.lastIndexOf(from) : -1;
    return place < 0 ? stem : stem.slice(0, place) + vowel + stem.slice(place + from.length);
  };
  const stressed = change(to);
  // Verbs in -ir that change their stressed vowel also raise it in some unstressed places: durmió, pidiendo.
  const raised = conjugation === "ir" ? change(from === "o" ? "u" : "i") : stem;
  // A note with the name of a tense replaces it whole, its persons separated by commas.
  const tense = (name: string, make: () => Persons): Persons => notes[name]?.split(",") ?? make();
  const persons = (ends: string[], stemOf: (person: number) => string): Persons =>
    ends.map((ending, person) => join(stemOf(person), ending, conjugation));
  // The stress falls on the stem except for "nosotros" and "vosotros": pienso, but pensamos.
  const isStressed = (person: number): boolean => person < 3 || person === 5;

  // Conocer gives conozco by rule; a verb that only looks alike, such as hacer, needs its own "yo"
  // note. The subjunctive below takes its stem from this form as well: conozco gives conozca.
  const yo = notes.yo ?? (/[aeiou]c[ei]r$/.test(infinitive) ? `${stem.slice(0, -1)}zco` : undefined);
  const present = tense("present", () => {
    const forms = persons(endings.present, (person) => (isStressed(person) ? stressed : stem));
    return yo ? [yo, ...forms.slice(1)] : forms;
  });
  // Persons 2 and 5 take the raised vowel: durmió and durmieron, but dormí.
  const past = tense("past", () => persons(endings.past, (person) => (person % 3 === 2 ? raised : stem)));
  // A single item in the note is a stem and not a full tense: "past=tuv" leads to tuve, tuviste
  // and so on. The replacements below mend dijieron to dijeron and hico to hizo.
  const strong = past.length === 1 ? (past[0] ?? "") : "";
  const wholePast = strong
    ? STRONG_PAST.map((ending) => (strong + ending).replace("jie", "je").replace("hico", "hizo"))
    : past;
  // One stem serves two tenses: tendr gives tendré and tendría.
  const futureStem = notes.future ?? infinitive;
  // The past subjunctive comes from the "ellos" form: tuvieron leaves tuvie, hence tuviera.
  // Irregular pasts thus carry over without notes.
  const pastStem = (wholePast[5] ?? "").replace(/ron$/, "");
  // Only "nosotros" needs the accent: habláramos, tuviéramos.
  const accented = pastStem.replace(/[ae]$/, (vowel) => (vowel === "a" ? "á" : "é"));
  return {
    present,
    past: wholePast,
    imperfect: tense("imperfect", () => persons(endings.imperfect, () => stem)),
    future: FUTURE.map((ending) => futureStem + ending),
    conditional: ENDINGS.er.imperfect.map((ending) => futureStem + ending),
    subjunctive: tense("subjunctive", () =>
      yo
        ? endings.subjunctive.map((ending) => yo.slice(0, -1) + ending)
        : persons(endings.subjunctive, (person) => (isStressed(person) ? stressed : raised)),
    ),
    pastSubjunctive: ["ra", "ras", "ra", "ramos", "rais", "ran"].map(
      (ending, person) => (person === 3 ? accented : pastStem) + ending,
    ),
    imperative: [notes.imperative ?? present[2] ?? "", `${infinitive.slice(0, -1)}d`],
    gerund: notes.gerund ?? join(raised, conjugation === "ar" ? "ando" : "iendo", conjugation),
    participle: notes.participle ?? join(stem, conjugation === "ar" ? "ado" : "ido", conjugation),
  };
}

const plural = (word: string): string => {
  if (/[aeiouáéó]$/.test(word)) return `${word}s`;
  // Days and birthdays keep their form: el cumpleaños, los cumpleaños.
  if (/[aeiouáéíóú][^aeiouáéíóú]+[aeiou]s$/.test(word)) return word;
  // The spelling changes before e: luz, luces.
  if (word.endsWith("z")) return `${word.slice(0, -1)}ces`;
  // The accent of canción marks a last syllable that is no longer the last.
  return `${word.replace(/[áéíóú](?=[ns]$)/, (vowel) => vowel.normalize("NFD").charAt(0))}es`;
};

/**
 * Changes a final o and the r of -dor and -tor: pequeño to pequeña, hablador to habladora. Other
 * words, such as feliz or mayor, come back as they are.
 */
const feminine = (word: string): string => word.replace(/o$/, "a").replace(/(?<=[dt]o)r$/, "ra");

/** All forms but the base itself. `parts` are the codes of the dictionary's sources. */
export function spanishFormsOf(word: string, parts: Iterable<string>, irregular: SpanishForms): string[] {
  const forms = [...(irregular.others.get(word) ?? [])];
  // A phrase or a word with a hyphen gets its listed forms only, as the rules work on single
  // words.
  if (!/^\p{L}+$/u.test(word)) return forms;
  for (const part of parts) {
    if (part === "v") {
      // The participle is taken out because it has gender and number like an adjective: hablado,
      // hablados, hablada, habladas.
      const { participle, ...verb } = conjugate(word, irregular.verbs);
      forms.push(...Object.values(verb).flat(), participle, plural(participle));
      forms.push(feminine(participle), plural(feminine(participle)));
    } else if (part === "m" || part === "f") {
      // Nouns of one gender have only a plural to add, while "mf" and adjectives also get feminine
      // forms: amigo leads to amigos, amiga and amigas.
      forms.push(plural(word));
    } else if (part === "adj" || part === "mf") {
      forms.push(plural(word), feminine(word), plural(feminine(word)));
    }
  }
  // The rules may return the word itself, as for the plural of cumpleaños, or one form several
  // times.
  return [...new Set(forms)].filter((form) => form !== word);
}
