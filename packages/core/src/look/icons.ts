import { ICON_DRAWINGS } from './icon-drawings';

/**
 * The program's icons as markup, with the size and colour of the text around them. They are written into the page
 * unescaped, so never add text from a person or the site. `scripts/copy-icons.mjs` adds drawings.
 */
export const icons: Icons = Object.freeze(
  // The object has no prototype, because names also come from the site, and "constructor" must not count as an icon.
  Object.assign(Object.create(null) as Icons, {
    ...(Object.fromEntries(
      Object.entries(ICON_DRAWINGS).map(([name, drawing]) => [name, line(drawing)]),
    ) as Record<keyof typeof ICON_DRAWINGS, string>),
    h1: glyph('H1'),
    h2: glyph('H2'),
    h3: glyph('H3'),
  }),
);

export type IconName = keyof typeof ICON_DRAWINGS | 'h1' | 'h2' | 'h3';

type Icons = Readonly<Record<IconName, string> & Record<string, string | undefined>>;

/** A drawing that consists of one path is stored as that path's data alone. */
export function shapesOf(drawing: string): string {
  return drawing.startsWith('<') ? drawing : `<path d="${drawing}"/>`;
}

function line(drawing: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="1em" height="1em" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${shapesOf(drawing)}</svg>`;
}

function glyph(label: string, size = 13, baseline = 17): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="1em" height="1em" viewBox="0 0 24 24" fill="currentColor" aria-hidden="true"><text x="12" y="${baseline}" text-anchor="middle" font-size="${size}" font-weight="700" font-family="ui-sans-serif, system-ui, sans-serif">${label}</text></svg>`;
}
