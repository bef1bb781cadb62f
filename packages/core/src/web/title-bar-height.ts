/**
 * The height of the desktop program's own title bar in pixels, or 0 in a browser. For elements that are positioned by a
 * script.
 */
export function titleBarHeight(): number {
  const root = getComputedStyle(document.documentElement);
  const length = root.getPropertyValue('--spacing-title-bar').trim();
  const number = Number.parseFloat(length);
  if (Number.isNaN(number)) return 0;
  return length.endsWith('rem') ? number * Number.parseFloat(root.fontSize) : number;
}
