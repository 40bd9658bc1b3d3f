import { expect, test } from "vitest";
import { createWordForms } from "../words/word-forms";
import { portugueseLemmaCandidates } from "./portuguese-candidates";
import { PORTUGUESE_IRREGULAR_LEMMAS } from "./portuguese-irregular";
import { findWordEntryMatchingSurface } from "./portuguese-lemmatizer";

const TAGS: Record<string, string[]> = { n: ["名词（阳）"], a: ["形容词"], v: ["动词"], p: ["代词"], "": [] };

/** A vocabulary written as "casa:n casar:v"; without a letter the word has no part of speech. */
function vocabulary(text: string) {
  const entries = text.split(" ").map((part, index) => {
    const [word = "", kind = ""] = part.split(":");
    return { id: String(index), word, letter: "", tags: TAGS[kind] ?? [], levels: [], shard: "00" };
  });
  return createWordForms(entries);
}

const find = (surface: string, text: string) => findWordEntryMatchingSurface(surface, vocabulary(text))?.word;

test.each([
  // What is written exactly so wins, accents included.
  ["pôr", "pôr:v por", "pôr"],
  ["por", "pôr:v por", "por"],
  ["por", "pôr:v", undefined],
  // Plurals and feminine forms
  ["mães", "mãe:n mau:a", "mãe"],
  ["países", "pai:n país:n", "país"],
  ["avós", "avô:n", undefined],
  ["avós", "avô:n avó:n", "avó"],
  ["homens", "homem:n", "homem"],
  ["atrizes", "ator:n", "ator"],
  ["feitas", "feito:a fazer:v", "feito"],
  ["feitas", "fazer:v", "fazer"],
  // Verbs
  ["Falemos", "falar:v", "falar"],
  ["foi", "ir:v ser:v", "ser"],
  ["vimos", "ver:v vir:v", "vir"],
  ["obtenho", "ter:v obter:v", "obter"],
  ["compõe", "pôr:v compor:v", "compor"],
  ["busque", "buscar:v", "buscar"],
  ["proteja", "proteger:v", "proteger"],
  ["que fale", "falar:v", "falar"],
  ["põe", "por pôr:v", "pôr"],
  ["comi", "comer:v", "comer"],
  // A verb is nearer than a noun that would have to change its gender.
  ["começa", "começo:n começar:v", "começar"],
  ["amigas", "amigo:n", "amigo"],
  ["seria", "sério:a ser:v", "ser"],
  ["portuguesas", "português:a", "português"],
  ["várias", "vários:p", "vários"],
  // A noun that differs only in its accents doesn't stand in the verb's way.
  ["duvida", "dúvida:n duvidar:v", "duvidar"],
  ["duvida", "dúvida:n", undefined],
  // A form with a pronoun is a verb.
  ["comprá-lo", "comprar:v", "comprar"],
  ["comprá-lo", "compra:n", "compra"],
  ["comprá‑lo”,", "compra:n comprar:v", "comprar"],
  ["tê-la", "tela:n te:p ter:v", "ter"],
  ["pô-lo", "por pôr:v", "pôr"],
  ["casa-se", "casa:n casar:v", "casar"],
  ["dar-te-ei", "dar:v", "dar"],
  ["virá-lo", "vir:v virar:v", "virar"],
  ["sentamo-nos", "sentar:v", "sentar"],
  ["123", "casa:n", undefined],
  // Every tense is known, and verbs of any length.
  ["falarei", "falar:v", "falar"],
  ["passará", "pássaro:n passar:v", "passar"],
  ["lermos", "ler:v", "ler"],
  ["amo", "amar:v", "amar"],
  ["riu", "rir:v", "rir"],
  ["produz", "produzir:v", "produzir"],
  ["calçou", "calcar:v calçar:v", "calçar"],
  ["visto", "vestir:v", "vestir"],
  ["passeia", "passeio:n passear:v", "passear"],
  ["proíbe", "proibir:v", "proibir"],
  ["descoberta", "descobrir:v", "descobrir"],
  // Spelled nearly alike is not enough.
  ["pões", "pão:n pôr:v", "pôr"],
  ["verá", "verão:n ver:v", "ver"],
  ["vinha", "vinho:n vir:v", "vir"],
  ["comes", "com:p comer:v", "comer"],
  ["prata", "prato:n", undefined],
  ["prazo", "prazer:n", undefined],
  ["perda", "perder:v", undefined],
  ["amoras", "amor:n", undefined],
  ["contém", "contar:v", undefined],
  ["contém", "contar:v conter:v", "conter"],
  ["contem", "conter:v contar:v", "contar"],
  ["devem", "devir:v dever:v", "dever"],
  ["célula", "celular:a", undefined],
  ["doida", "doer:v", undefined],
])("%s among %s is %s", (surface, text, word) => expect(find(surface, text)).toBe(word));

test("the candidates come in a fixed order", () => {
  expect(portugueseLemmaCandidates("comprá-lo").slice(0, 6)).toEqual([
    "compra-lo",
    "compralo",
    "compra",
    "comprar",
    "compras",
    "compraz",
  ]);
  const falemos = portugueseLemmaCandidates("Falemos");
  expect(falemos.slice(0, 2)).toEqual(["falemos", "falemo"]);
  expect(falemos.indexOf("faler")).toBeLessThan(falemos.indexOf("falar"));
  expect(PORTUGUESE_IRREGULAR_LEMMAS.size).toBe(1178);
});
