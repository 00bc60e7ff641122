/**
 * Lowercases and splits at blanks; missing or blank text gives an empty list.
 */
export const wordsOf = (text = ''): string[] => text.toLowerCase().split(/\s+/).filter(Boolean)
