/** Full-width punctuation, for use in a character class. U+3000 is left out, because it is white space. */
export const CJK_PUNCTUATION_RANGES =
  '\u3001-\u303F\uFE10-\uFE19\uFE30-\uFE6F\uFF01-\uFF0F\uFF1A-\uFF20\uFF3B-\uFF40\uFF5B-\uFF65';
