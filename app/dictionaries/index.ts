/*
 * Connects the dictionaries to the account area's port and declares their own area, with its retry
 * action and row prefetch. The port is connected as soon as the module loads, so importing it
 * matters even without using the export.
 */
import { dictionariesPort as accountDictionaries } from "../account/ports";
import type { Area } from "../shell/area";
import { connectPort } from "../shell/ports";
import { dictionaryCatalogRequestDue, loadDictionaryCatalog } from "./dictionary-catalog";
import { installImportedLexemeRowPrefetch } from "./lexeme-prefetch";
import { isPromotedWord } from "./promoted-words";
import { dictionaries } from "./state";

connectPort(accountDictionaries, {
  // Summaries are stored under lower-case IDs, so the lookup must lower-case too.
  importedEntry: (id) => dictionaries.importedLexemeByID.get(id.toLowerCase()),
  isPromoted: isPromotedWord,
  needFavorites() {
    if (dictionaryCatalogRequestDue()) loadDictionaryCatalog(dictionaries.dictionaryCatalogLoaded);
  },
});

/** The dictionaries that reviewers imported. */
export const dictionariesArea: Area = {
  name: "dictionaries",
  actions: {
    "retry-dictionary-catalog": () => loadDictionaryCatalog(true),
  },
  moments: {
    painted: { "imported-rows": installImportedLexemeRowPrefetch },
  },
};
