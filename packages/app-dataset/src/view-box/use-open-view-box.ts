/**
 * Opens the settings of the view on screen. Null as long as there is no box for them, and the bar has no gear. While the
 * box is open, `openBoxes` of the stores says so.
 */
export const useOpenViewBox = (): (() => void) | null => null;
