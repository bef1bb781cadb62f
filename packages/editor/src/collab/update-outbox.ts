import { logError } from '@velmora/core/http/log-error';
import { bytesToBase64 } from '@velmora/core/text/base64';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { mergeUpdates } from 'yjs';

export interface UpdateOutboxOptions {
  /** Returns the id that is sent with each request, so that the site does not send the update back to this window. */
  socketId(): string | undefined;
  sendUpdate(payload: string, socketId: string | undefined): Promise<unknown>;
  /**
   * Returns false while the person may not write. The editor also makes small automatic changes for a reader. They
   * are kept, because later edits depend on them if the person may write again.
   */
  mayWrite?(): boolean;
  /**
   * Returns false while it is too early to send. The updates count as unsent, and are sent with the next flush or the
   * stop.
   */
  mayStart?(): boolean;
  /** Returns false for an error that would occur again at the next try. Those updates wait for the next change. */
  sendsAgain?(error: unknown): boolean;
  onSaveError?(error: unknown): void;
  /** Called when sending succeeds after it has failed. */
  onSaved?(): void;
  timers?: Pick<Timers, 'after'>;
}

export interface Unsent {
  bytes: number;
  /** Whether the last failed request will be repeated automatically. */
  sendingAgain: boolean;
}

export interface UpdateOutbox {
  add(update: Uint8Array): void;
  /** Sends the waiting updates. Settles when that request has ended, and never rejects. */
  flush(): Promise<void>;
  /** Stops after one last request. */
  stop(): void;
  unsent(): Unsent;
}

/** Changes that follow each other faster than this are sent in one request. */
const QUIET_GAP_MS = 300;

/** How often updates are sent while somebody types without a pause. Unsent text is lost if the computer crashes. */
const LONGEST_WAIT_MS = 5000;

/** Sends this window's updates, merged into one. If a request fails, its updates are sent with the next one. */
export function createUpdateOutbox(options: UpdateOutboxOptions): UpdateOutbox {
  const { timers = systemTimers, mayWrite = () => true } = options;
  const inFlight = new Set<Uint8Array>();
  const failures = { total: 0, inARow: 0, countedAt: 0, sendingAgain: false };
  let waiting: Uint8Array[] = [];
  let cancelPause = () => {};
  /** Cancels the timer that sends the updates while the person types without a pause, or again after a failure. */
  let cancelLimit: (() => void) | null = null;
  let isStopped = false;

  function sendWithin(ms: number): void {
    cancelLimit = timers.after(ms, () => void flush());
  }

  function endWaits(): void {
    cancelPause();
    cancelLimit?.();
    cancelLimit = null;
  }

  async function flush(): Promise<void> {
    endWaits();
    if (waiting.length === 0 || !mayWrite()) return;
    if (!isStopped && options.mayStart?.() === false) return;

    const merged = mergeUpdates(waiting);
    const failuresBefore = failures.total;
    waiting = [];
    inFlight.add(merged);
    try {
      await options.sendUpdate(bytesToBase64(merged), options.socketId());
    } catch (error) {
      inFlight.delete(merged);
      // Requests may overlap. Those that were under way together count as one failure, or the next try would come too
      // late.
      if (failures.inARow === 0 || failuresBefore > failures.countedAt) {
        failures.inARow++;
        failures.countedAt = failures.total;
      }
      return failed(merged, error);
    }
    inFlight.delete(merged);

    // If another request has failed meanwhile, the body is not saved yet.
    if (failures.inARow === 0 || failures.total !== failuresBefore) return;
    failures.inARow = 0;
    failures.sendingAgain = false;
    options.onSaved?.();
  }

  function failed(update: Uint8Array, error: unknown): void {
    waiting.unshift(update);
    failures.total++;
    failures.sendingAgain = options.sendsAgain?.(error) !== false;
    logError('Failed to save an update', error);
    options.onSaveError?.(error);
    if (isStopped) return;
    cancelLimit?.();
    cancelLimit = null;
    if (failures.sendingAgain) sendWithin(doublingWaitMs(failures.inARow));
  }

  return {
    add(update) {
      waiting.push(update);
      cancelPause();
      cancelPause = timers.after(QUIET_GAP_MS, () => void flush());
      if (failures.inARow === 0 && !cancelLimit) sendWithin(LONGEST_WAIT_MS);
    },
    flush,
    stop() {
      isStopped = true;
      void flush();
    },
    unsent: () => ({
      bytes: [...inFlight, ...(mayWrite() ? waiting : [])].reduce((sum, { length }) => sum + length, 0),
      sendingAgain: failures.sendingAgain,
    }),
  };
}
