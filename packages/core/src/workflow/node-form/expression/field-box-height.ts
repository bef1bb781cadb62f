// This file is also used by the simple text box that is shown until the editor is loaded. It must therefore not import
// anything.

/** The height of one line of text. */
const ONE_LINE_REM = 1.25;
/** A higher box would move all other fields out of view. */
export const SHARED_CAP_REM = 10;

export interface BoxHeightVars {
  '--field-box-floor': string;
  '--field-box-cap': string;
}

/** The minimum and maximum height of a box. `rows` is its initial number of lines. */
export function boxHeightVars(rows = 1): BoxHeightVars {
  const floor = rows * ONE_LINE_REM;
  return { '--field-box-floor': `${floor}rem`, '--field-box-cap': `${Math.max(SHARED_CAP_REM, floor)}rem` };
}
