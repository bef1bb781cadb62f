import { EDITOR_ICON_DRAWINGS } from './editor-icon-drawings';

export type EditorIconName = keyof typeof EDITOR_ICON_DRAWINGS;

const OWN_SIZE = 24;
/** In pixels of the screen. */
const LARGE_ICON_LINE = 1.5;

/** Returns the icon as SVG. By default it is 24 pixels wide and has the text colour. */
export function editorIconMarkup(name: EditorIconName, size = OWN_SIZE, color = 'currentColor'): string {
  // In a small icon, the lines are thinner too.
  const line = Math.min(2, (LARGE_ICON_LINE * OWN_SIZE) / size);
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="0 0 24 24" fill="none" stroke="${color}" stroke-width="${line}" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${EDITOR_ICON_DRAWINGS[name]}</svg>`;
}
