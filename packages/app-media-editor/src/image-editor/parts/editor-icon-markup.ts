import { EDITOR_ICON_DRAWINGS } from './editor-icon-drawings';

export type EditorIconName = keyof typeof EDITOR_ICON_DRAWINGS;

const OWN_SIZE = 24;
/** In pixels of the screen. */
const LARGE_ICON_LINE = 1.5;

/** The icon as SVG. Unless told otherwise it is 24 pixels wide and drawn in the colour of the words around it. */
export function editorIconMarkup(name: EditorIconName, size = OWN_SIZE, color = 'currentColor'): string {
  // The lines of a small icon shrink along with it.
  const line = Math.min(2, (LARGE_ICON_LINE * OWN_SIZE) / size);
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="0 0 24 24" fill="none" stroke="${color}" stroke-width="${line}" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${EDITOR_ICON_DRAWINGS[name]}</svg>`;
}
