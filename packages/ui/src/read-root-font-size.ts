/** Returns the number of pixels in one rem, for measurements in code. */
export function readRootFontSize(): number {
  return Number.parseFloat(getComputedStyle(document.documentElement).fontSize) || 16;
}
