import { createPresses } from './presses';

/** Those of this page. */
export const { atPress, pressedOutside, offerThrough } = createPresses(globalThis.window);
