import { createListeners } from '@velmora/core/async/listeners';
import { websiteOf } from '@velmora/core/browser-request/website-of';
import { systemTimers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';
import type { CdpConnection } from '../chrome/cdp-connection';
import type { TargetInfo } from '../chrome/target-info';
import { framesOf, type PageFrame } from './page-frames';
import { evaluateIn } from './page-elements';
import type { ChromeTabSession } from './chrome-tab-session';

/**
 * A page that shows a dialog, has crashed or was closed responds to no command. Knowing this lets a request fail at
 * once with the reason instead of waiting until it expires.
 */
export interface PageHoldups {
  /** Why the page cannot respond now, as a message for the agent. Null while it can. */
  current(): string | null;
  /** The open dialog, of which `current` only tells that it waits: its website may not be approved. */
  dialog(): PageDialog | null;
  /**
   * Calls the listener each time something keeps the page from responding, and at once if the tab is closed already.
   */
  onBegin(listener: (words: string) => void): () => void;
  /**
   * Must be called when Chrome reports that a request of the page to this address asks for a password. Until that
   * request is over, the page gets no input.
   */
  asksForSignIn(address: string): void;
  /** Settles once it is known whether the latest page asks for a password. */
  signInChecked(): Promise<void>;
  /**
   * Must be awaited after a failed command, before `current` tells whether the tab was closed. When a tab closes,
   * Chrome first reports the end of its session, at which all open commands fail, and only then the end of the tab.
   */
  closeNoticed(): Promise<void>;
  /** Must be called when the tab was closed or its Chrome has ended. */
  close(): void;
}

export interface PageDialog {
  /** What `current` returns while the dialog is open. */
  readonly notice: string;
  /** Whether the page asks if it may be left, usually because of unsaved text. */
  readonly asksToStay: boolean;
  readonly says: string;
  readonly website: string | null;
}

export const TAB_CLOSED = 'The tab was closed.';

const CRASHED = 'The page has crashed. Reload it or open another address.';
const PRINTS = 'The page shows the print window, which waits for the person.';
const ASKS_FOR_SIGN_IN =
  'The website asks for a name and a password in a window of the browser, which waits for the person.';
/** While a password window is open that the page has caused between two acts, Chrome silently drops all input. */
export const WINDOW_MAY_WAIT =
  'A window of the browser, such as one for a password, may be waiting for the person.';
const MOST_DIALOG_CHARACTERS = 300;
const MOST_CHECK_MS = 5_000;

const PRINT_WINDOW = 'chrome://print/';
const WORLD = 'velmora-printing';
/**
 * Chrome does not report which page its print window belongs to, so each document remembers whether it is being
 * printed.
 */
export const NOTE_PRINTING = {
  worldName: WORLD,
  runImmediately: true,
  source: `addEventListener('beforeprint', () => (globalThis.isPrinting = true));
    addEventListener('afterprint', () => (globalThis.isPrinting = false));`,
};
/** Chrome shows an empty error page behind its window for a name and a password. */
const IS_SIGN_IN = `[401, 407].includes(performance.getEntriesByType('navigation')[0]?.responseStatus)`;

interface DialogOpening {
  type: string;
  message: string;
  url: string;
}

export function watchPageHoldups(
  connection: CdpConnection,
  { onOwn, sendCommand }: Pick<ChromeTabSession, 'onOwn' | 'sendCommand'>,
  mainFrameId: string,
): PageHoldups {
  const begun = createListeners<[string]>();
  const page = { send: sendCommand };
  let dialog: PageDialog | null = null;
  let printWindow: string | null = null;
  const openPrintWindows = new Set<string>();
  let asksForSignIn = false;
  let addressAskingForPassword: string | null = null;
  let signInCheck = Promise.resolve();
  let hasCrashed = false;
  let isClosed = false;

  // The dialog is left open: confirming or dismissing it is the person's decision.
  onOwn<DialogOpening>('Page.javascriptDialogOpening', ({ type, message, url }) => {
    const notice = `The page shows a dialog (${type}) that waits for the person.`;
    const asksToStay = type === 'beforeunload';
    dialog = { notice, asksToStay, says: message.slice(0, MOST_DIALOG_CHARACTERS), website: websiteOf(url) };
    begun.tell(notice);
  });
  onOwn('Page.javascriptDialogClosed', () => (dialog = null));
  onOwn('Inspector.targetCrashed', () => {
    hasCrashed = true;
    begun.tell(CRASHED);
  });
  onOwn('Inspector.targetReloadedAfterCrash', () => (hasCrashed = false));

  onOwn<{ frame: PageFrame }>('Page.frameNavigated', ({ frame }) => {
    if (frame.id !== mainFrameId) return;
    // True if Chrome has reported that this very page asks for a password.
    asksForSignIn = addressAskingForPassword !== null && frame.unreachableUrl === addressAskingForPassword;
    requestIsOver();
    if (frame.unreachableUrl !== undefined && !asksForSignIn) signInCheck = checkSignIn();
  });
  const requestIsOver = () => {
    if (addressAskingForPassword === null) return;
    addressAskingForPassword = null;
    sendCommand('Network.disable').catch(() => {});
  };
  // Chrome only delivers the response after its window for a password is closed.
  onOwn<{ response: { url: string } }>('Network.responseReceived', ({ response }) => {
    if (response.url === addressAskingForPassword) requestIsOver();
  });
  // The page has cancelled a request. This may be the one that asks for a password, so it is assumed to be over.
  onOwn('Network.loadingFailed', requestIsOver);
  onOwn('Page.frameDetached', requestIsOver);
  async function checkSignIn(): Promise<void> {
    const check = () => evaluateIn(page, mainFrameId, WORLD, IS_SIGN_IN);
    // A page that is loading the next one only responds after that has loaded.
    asksForSignIn = (await withinTime(check, MOST_CHECK_MS, systemTimers).catch(() => false)) === true;
    if (asksForSignIn) begun.tell(ASKS_FOR_SIGN_IN);
  }

  // A document that is written anew, such as a receipt, has lost its listeners.
  onOwn<{ frame: PageFrame }>('Page.documentOpened', ({ frame }) => {
    evaluateIn(page, frame.id, WORLD, NOTE_PRINTING.source).catch(() => {});
  });
  async function isPrinting(): Promise<boolean> {
    const frames = [...(await framesOf(page)).byId.keys()];
    const asked = frames.map((id) => evaluateIn(page, id, WORLD, 'globalThis.isPrinting').catch(() => false));
    return (await Promise.all(asked)).includes(true);
  }
  async function printWindowCame(targetId: string): Promise<void> {
    openPrintWindows.add(targetId);
    // The window may be closed by the time that the frames have responded.
    if (!(await isPrinting().catch(() => false)) || !openPrintWindows.has(targetId)) return;
    printWindow = targetId;
    begun.tell(PRINTS);
  }
  const unsubscribes = [
    connection.on<{ targetInfo: TargetInfo }>('Target.targetInfoChanged', ({ targetInfo }) => {
      if (targetInfo.url === PRINT_WINDOW && printWindow === null) void printWindowCame(targetInfo.targetId);
    }),
    connection.on<{ targetId: string }>('Target.targetDestroyed', ({ targetId }) => {
      openPrintWindows.delete(targetId);
      if (targetId === printWindow) printWindow = null;
    }),
  ];

  return {
    current() {
      if (isClosed) return TAB_CLOSED;
      if (hasCrashed) return CRASHED;
      if (printWindow !== null) return PRINTS;
      return asksForSignIn || addressAskingForPassword !== null ? ASKS_FOR_SIGN_IN : (dialog?.notice ?? null);
    },
    dialog: () => dialog,
    onBegin(listener) {
      if (isClosed) listener(TAB_CLOSED);
      return begun.on(listener);
    },
    asksForSignIn(address) {
      addressAskingForPassword = address;
      sendCommand('Network.enable').catch(() => {});
      begun.tell(ASKS_FOR_SIGN_IN);
    },
    signInChecked: () => signInCheck,
    async closeNoticed() {
      // Chrome responds only after the events that it has already sent.
      const ask = () => connection.send('Browser.getVersion');
      await withinTime(ask, MOST_CHECK_MS, systemTimers).catch(() => {});
    },
    close() {
      isClosed = true;
      for (const unsubscribe of unsubscribes) unsubscribe();
      begun.tell(TAB_CLOSED);
    },
  };
}
