/** A dictionary as the server publishes it. */
export interface SampleDictionary {
  id: string;
  /** Changes whenever the content does. */
  revisionID: string;
  displayName: string;
  attribution: string;
  languageTag: string;
  assets: SampleAsset[];
  entries: SampleEntry[];
}

export interface SampleAsset {
  /** The name under which definitions refer to the file. */
  key: string;
  mimeType: string;
  /** Name of the file in content/dictionaries/media. */
  file: string;
}

export interface SampleEntry {
  headword: string;
  partOfSpeech: string[];
  levels: string[];
  /** Short meanings, the first things that a learner sees. */
  studyDefinitions: string[];
  definitionHTML: string;
  /** Keys of the files that the definition refers to. Style sheets belong to every definition. */
  assets?: string[];
}
