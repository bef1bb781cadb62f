/** How many pixels one rem has, for what is measured by hand. */
export function readRootFontSize(): number {
  return Number.parseFloat(getComputedStyle(document.documentElement).fontSize) || 16;
}
