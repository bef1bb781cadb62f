import { createStore, type StoreApi } from 'zustand/vanilla';
import { UNSAVED_BOX_QUESTION } from '../settings/settings-words';
import { isRetryable } from '../http/is-retryable';
import type { Connectivity } from '../platform/platform-interfaces';
import { untilOnline } from '../platform/watch-back-online';
import { doublingWaitMs } from '../time/doubling-wait';
import { systemTimers, type Timers } from '../time/timers';
import { pageUnsavedWork } from '../web/leave/page-unsaved-work';
import type { UnsavedWorkList } from '../workspace/unsaved-work';

export type SaveState = 'idle' | 'saving' | 'saved' | 'error';

export interface DebouncedSaveOptions<Fields extends object> {
  /** Sends changed fields to the site. Rejects if they were not saved. */
  send: SendPatch<Fields>;
  /** Called before each request. If it returns false, the edits are held back until the next `queue` or `flush`. */
  mayStart?: () => boolean;
  /** If it is given, a save that failed is repeated until the site has taken or refused it. */
  connection?: Pick<Connectivity, 'isOnline' | 'subscribe'>;
  timers?: Pick<Timers, 'after'>;
  /**
   * The list of unsaved work that is checked before the person leaves. Null if another component does this for the
   * whole dialog.
   */
  unsavedWork?: Pick<UnsavedWorkList, 'hold'> | null;
}

export type SendPatch<Fields extends object> = (patch: Partial<Fields>) => Promise<unknown>;

export interface DebouncedSave<Fields extends object> {
  /** The state of the last request. */
  store: StoreApi<{ state: SaveState }>;
  /** Adds `patch` to the waiting edits and restarts the pause of `delay` ms. */
  queue(patch: Partial<Fields>, delay: number): void;
  /** Sends the waiting edits now. Resolves when all requests have ended, and never rejects. */
  flush(): Promise<void>;
  /** Whether the site may lack an edit. */
  isUnsent(): boolean;
  /** Whether there are edits that the running request does not contain. */
  isOutdated(): boolean;
  /** Drops the waiting edits. A request that is already running continues. */
  forget(): void;
  /** For a component that is about to unmount. Sends the waiting edits, and drops those that could not be saved. */
  end(): Promise<void>;
}

/** Saves an item while it is being edited, with one request at a time and in the order of the edits. */
export function createDebouncedSave<Fields extends object>({
  send,
  mayStart = () => true,
  connection,
  timers = systemTimers,
  unsavedWork = pageUnsavedWork,
}: DebouncedSaveOptions<Fields>): DebouncedSave<Fields> {
  const store = createStore(() => ({ state: 'idle' as SaveState }));
  const queued: { patch: Partial<Fields> }[] = [];
  let waiting: Partial<Fields> = {};
  let stopPause: (() => void) | null = null;
  let failuresInARow = 0;
  let lastRequest = Promise.resolve();
  let isSending = false;
  let release: (() => void) | null = null;

  const isOutdated = () => queued.length > 0 || Object.keys(waiting).length > 0;
  const isUnsent = () => isSending || isOutdated();

  function updateLeaveQuestion(): void {
    if (isUnsent()) {
      release ??=
        unsavedWork?.hold({
          // Signing out or closing the window would cancel the requests, so the person is always asked. After a move to
          // another screen they continue, so the person is only asked if the last one failed.
          questionBefore: (leave) =>
            typeof leave === 'string' || store.getState().state === 'error' ? UNSAVED_BOX_QUESTION : null,
          store: flush,
          forget,
        }) ?? null;
    } else {
      release?.();
      release = null;
    }
  }

  async function sendNext() {
    const { patch } = queued.shift()!;
    isSending = true;
    store.setState({ state: 'saving' });
    try {
      await send(patch);
      failuresInARow = 0;
      store.setState({ state: 'saved' });
    } catch (error) {
      // The failed edits are added to the next request, without replacing its newer values. If they were added to
      // `waiting` while another request is queued, the old values would be saved after the newer ones.
      const next = queued[0];
      if (next) next.patch = { ...patch, ...next.patch };
      else waiting = { ...patch, ...waiting };
      store.setState({ state: 'error' });
      if (connection && isRetryable(error)) {
        const sendAgain = () => void untilOnline(connection).then(flush);
        stopPause ??= timers.after(doublingWaitMs(++failuresInARow), sendAgain);
      }
    }
    isSending = false;
    updateLeaveQuestion();
  }

  function endPause(): void {
    stopPause?.();
    stopPause = null;
  }

  function flush() {
    endPause();
    if (Object.keys(waiting).length > 0 && mayStart()) {
      queued.push({ patch: waiting });
      waiting = {};
      // If nothing is being sent, this starts at once, because a window that is being closed would not wait for a promise.
      lastRequest = isSending || queued.length > 1 ? lastRequest.then(sendNext) : sendNext();
    }
    return lastRequest;
  }

  function forget(): void {
    endPause();
    waiting = {};
    updateLeaveQuestion();
  }

  return {
    store,
    queue(patch, delay) {
      waiting = { ...waiting, ...patch };
      endPause();
      stopPause = timers.after(delay, () => void flush());
      updateLeaveQuestion();
    },
    flush,
    isUnsent,
    isOutdated,
    forget,
    async end() {
      await flush();
      forget();
    },
  };
}
