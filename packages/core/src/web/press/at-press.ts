import { createPresses } from './presses';

/** The functions for this page. */
export const { atPress, recordOtherAction, isTyping, lastAct } = createPresses(globalThis.window);
