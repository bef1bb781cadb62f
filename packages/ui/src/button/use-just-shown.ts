import { usePresence } from '../use-presence';

/** A person who presses a button so soon after it has appeared still meant the one that was there before. */
const UNSEEN_MS = 300;

/**
 * For a button that is replaced by another one without a press, as when a run ends and 「停止」 becomes 「執行」. A person who
 * wanted to stop the run would then start the next one. Returns true while the first button is shown and for a moment
 * afterwards. The other button must do nothing during this time.
 */
export const useJustShown = (isShown: boolean): boolean => usePresence(isShown, UNSEEN_MS);
