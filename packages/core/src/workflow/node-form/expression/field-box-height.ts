// Both the real box and the plain one that is drawn until its editor has loaded read this file, so it imports nothing.

/** One line of the form's small text. */
export const ONE_LINE_REM = 1.25;
/** A higher box would push every other field off the screen. */
export const SHARED_CAP_REM = 10;

export interface BoxHeightVars {
  '--field-box-floor': string;
  '--field-box-cap': string;
}

/** The heights between which a box grows. `rows` is how many lines it opens with. */
export function boxHeightVars(rows = 1): BoxHeightVars {
  const floor = rows * ONE_LINE_REM;
  return { '--field-box-floor': `${floor}rem`, '--field-box-cap': `${Math.max(SHARED_CAP_REM, floor)}rem` };
}
