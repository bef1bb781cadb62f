import { createListeners } from '@velmora/core/listeners';
import type { ChromeTabSession } from './chrome-tab-session';

/**
 * A page that shows a dialog, has crashed or was closed responds to no command. Knowing this lets a request fail at once with the
 * reason, instead of waiting until it expires.
 */
export interface PageHoldups {
  /** Why the page cannot respond now, in words for the agent; null while it can. */
  current(): string | null;
  /** Calls the listener at once if the tab is closed already. */
  onBegin(listener: (words: string) => void): () => void;
  /** The tab was closed, or its Chrome has ended. */
  close(): void;
}

export const TAB_CLOSED = 'The tab was closed.';

const CRASHED = 'The page has crashed. Reload it or open another address.';
const MOST_DIALOG_CHARACTERS = 300;

export function watchPageHoldups({ onOwn }: Pick<ChromeTabSession, 'onOwn'>): PageHoldups {
  const begun = createListeners<[string]>();
  let dialog: string | null = null;
  let hasCrashed = false;
  let isClosed = false;

  // The dialog is left open: confirming or dismissing it is the person's decision.
  onOwn<{ type: string; message: string }>('Page.javascriptDialogOpening', ({ type, message }) => {
    const says = message ? ` It says: ${JSON.stringify(message.slice(0, MOST_DIALOG_CHARACTERS))}` : '';
    dialog = `The page shows a dialog (${type}) that waits for the person.${says}`;
    begun.tell(dialog);
  });
  onOwn('Page.javascriptDialogClosed', () => (dialog = null));
  onOwn('Inspector.targetCrashed', () => {
    hasCrashed = true;
    begun.tell(CRASHED);
  });
  onOwn('Inspector.targetReloadedAfterCrash', () => (hasCrashed = false));

  return {
    current() {
      if (isClosed) return TAB_CLOSED;
      return hasCrashed ? CRASHED : dialog;
    },
    onBegin(listener) {
      if (isClosed) listener(TAB_CLOSED);
      return begun.on(listener);
    },
    close() {
      isClosed = true;
      begun.tell(TAB_CLOSED);
    },
  };
}
