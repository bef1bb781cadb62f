import { createPresses } from './presses';

/** The functions for this page. */
export const { atPress, wentOn } = createPresses(globalThis.window);
