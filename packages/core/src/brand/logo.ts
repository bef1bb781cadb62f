/** The logo on its 24 pixel square: two petals of one colour, the second one lighter. */
export const LOGO_VIEW_BOX = '0 0 24 24';

export const LOGO_PETALS = [
  { path: 'M12 21.5C6 18.5 2.6 12.6 2.5 3.6c5.6 2.6 9.3 8.4 9.5 17.9Z', opacity: 1 },
  { path: 'M12 21.5c-.3-7.6 2.7-13.5 9.5-16.9.2 8.2-3 14-9.5 16.9Z', opacity: 0.55 },
] as const;

/** The logo as markup, drawn in the colour of the words around it. */
export const LOGO_HTML = `<svg viewBox="${LOGO_VIEW_BOX}" fill="currentColor" aria-hidden="true">${LOGO_PETALS.map(
  (petal) => `<path d="${petal.path}" opacity="${petal.opacity}"/>`,
).join('')}</svg>`;
