/**
 * The height in pixels of the title bar that the desktop program draws, 0 on the web: for boxes that a script
 * places. It reads the page afresh each time.
 */
export function titleBarHeight(): number {
  const root = getComputedStyle(document.documentElement);
  const length = root.getPropertyValue('--spacing-title-bar').trim();
  const number = Number.parseFloat(length);
  if (Number.isNaN(number)) return 0;
  return length.endsWith('rem') ? number * Number.parseFloat(root.fontSize) : number;
}
