import { createPresses } from './presses';

/** The functions for this page. */
export const { atPress, recordOtherAction, lastAct } = createPresses(globalThis.window);
