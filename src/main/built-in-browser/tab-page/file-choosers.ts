import { systemTimers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';
import { type CallOnElement, elementCaller } from './page-elements';
import type { ChromeTabSession } from './chrome-tab-session';
import type { InputGate } from './input-gate';
import type { PageDriver } from './page-driver';
import type { PageHoldups } from './page-holdups';
import { requestDriver } from './request-driver';

interface FileChooser {
  frameId: string;
  /** Missing if the page did not ask through a field of its own. */
  backendNodeId?: number;
}

const ASKS_FOR_FILE = 'The page has opened a window to choose a file, which waits for the person.';
const ASKED_FOR_FILE =
  'The page asks for a file, which only the person can choose. They have to press this element themselves.';

/**
 * Chrome only reports a window to choose a file if it was told not to show it. So the windows that a page opens
 * during an act are held back, and shown to the person once the act has ended. Returns the function that ends this.
 * That function returns a message for the agent if there was such a window.
 */
export function holdFileChoosers(
  { onOwn, inSession }: Pick<ChromeTabSession, 'onOwn' | 'inSession'>,
  driver: PageDriver,
  holdups: PageHoldups,
  inputGate: Pick<InputGate, 'during'>,
): () => Promise<string | null> {
  let held: Promise<CallOnElement | null> | null = null;
  const unsubscribe = onOwn<FileChooser>('Page.fileChooserOpened', ({ frameId, backendNodeId }) => {
    // Must happen at once: many pages create a field only for this, and without a reference it would be
    // garbage-collected.
    void inSession('DOM.resolveNode', { backendNodeId });
    held =
      backendNodeId === undefined
        ? Promise.resolve(null)
        : elementCaller(driver, frameId, backendNodeId, { userGesture: true }).catch(() => null);
  });
  const intercept = (enabled: boolean) => inSession('Page.setInterceptFileChooserDialog', { enabled });
  void intercept(true);

  return async () => {
    // Before Chrome responds to this, it reports every window that it has held back.
    const released = intercept(false);
    // A page that shows a dialog responds only once the person has answered that.
    if (holdups.current() === null)
      await withinTime(() => released, MOST_WAIT_MS, systemTimers).catch(() => {});
    unsubscribe();
    if (!held) return null;
    // A page may never respond, and the next act waits for this one.
    const show = () => withinTime(async () => (await held)?.(SHOW_PICKER), MOST_WAIT_MS, systemTimers);
    const limited = requestDriver({ driver, holdups }, AbortSignal.timeout(MOST_WAIT_MS));
    // Chrome takes this for a press of the person. As during an act, the page must not use it for the clipboard.
    const isShown = await inputGate.during(limited, show).catch(() => false);
    return isShown === true ? ASKS_FOR_FILE : ASKED_FOR_FILE;
  };
}

const MOST_WAIT_MS = 15_000;
const SHOW_PICKER = 'function () { this.showPicker(); return true; }';
