let pixels: number | undefined;

/**
 * Returns the number of pixels in one rem, for measurements in code. It never changes while the page is open, and is
 * read only once, because the browser may have to calculate the styles of the whole page for it.
 */
export function readRootFontSize(): number {
  return (pixels ??= Number.parseFloat(getComputedStyle(document.documentElement).fontSize) || 16);
}
