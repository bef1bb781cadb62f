import { usePresence } from '../use-presence';

/** Nobody sees that a button has been replaced, and presses the new one, in less time. */
const UNSEEN_MS = 300;

/**
 * For a button that goes by itself, such as 「停止」 at the end of a run, when another one takes its place. A person who
 * presses it just then would start the next run. Returns true while it is shown and for a moment afterwards. The other
 * button must not be pressed during this time.
 */
export const useJustShown = (isShown: boolean): boolean => usePresence(isShown, UNSEEN_MS);
