import { createPresses } from './presses';

/** The functions for this page. */
export const { atPress, recordOtherAction, isTyping } = createPresses(globalThis.window);
