/** Names of our own theme that `cn` must know, so that the later of two classes for the same property wins. */
export const THEME_NAMES = {
  text: ['read', 'page', 'code'],
  spacing: ['title-bar'],
} as const;
