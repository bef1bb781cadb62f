/** Names of the theme that the class merge must know, so that a later class of the same kind wins. */
export const THEME_NAMES = {
  text: ['read', 'page', 'code'],
  spacing: ['title-bar'],
} as const;
