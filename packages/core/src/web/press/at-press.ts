import { createPresses } from './presses';

/** Those of this page. */
export const { atPress, wentOn } = createPresses(globalThis.window);
