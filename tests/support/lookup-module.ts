export { definitions } from "../../app/dictionaries/study-definitions";
export { resolveVideoWordLookup } from "../../app/lookup/lookup-resolver";
export { words } from "../../app/words/state";
