/** The CEFR levels in display order. */
export const LEVELS = ["A1", "A2", "B1", "B2", "C1", "C2"] as const;
export type Level = (typeof LEVELS)[number];

/** The codes of the media languages, always in this order. */
export const MEDIA_LANGUAGES = ["BR", "PT", "EN", "ES"] as const;
export type MediaLanguage = (typeof MEDIA_LANGUAGES)[number];
