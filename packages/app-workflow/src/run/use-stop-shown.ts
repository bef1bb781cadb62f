import { usePresence } from '@velmora/ui/use-presence';

/** Nobody sees that the run has ended, and changes their mind, in less time. */
const UNSEEN_MS = 300;

/**
 * Returns whether the button 「停止」 is shown. It stays for a moment after the run has ended. Otherwise a person who
 * presses it just then would press the button that takes its place, and start another run.
 */
export const useStopShown = (isGoing: boolean): boolean => usePresence(isGoing, UNSEEN_MS);
