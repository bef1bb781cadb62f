import type { Timers } from '../time/timers';
import type { HttpClient } from './http-client';

/** The length of the first pause. Tests make it short, and all other times with it. */
export const firstPause = { ms: 250 };
// These times are multiples of the first pause. The waits are the sums of all pauses of a request.
const LONGEST_PAUSE = 60;
/** A gap in the connection of half a minute is bridged before the person hears of it. */
const LONGEST_WAIT = 120;
const LONGEST_WAIT_OF_LONG_REQUEST = 900;

interface RetryPausesParts {
  timers: Pick<Timers, 'after'>;
  /** Missing in some fakes of tests, which are always online. */
  connection: HttpClient['connection'];
  signal?: AbortSignal | undefined;
  /** The pauses have no end, however long the connection is lost. */
  isPatient?: boolean | undefined;
  isLong?: boolean | undefined;
  /** Called before each pause. */
  onWait?(): void;
}

/**
 * The pauses between the tries of one request. Each is twice as long as the one before it, up to `LONGEST_PAUSE`. If
 * the device knows that it is offline, a pause lasts until it is online again.
 */
export function createRetryPauses(parts: RetryPausesParts) {
  const { timers, connection, signal, isPatient, isLong, onWait } = parts;
  const most = isLong ? LONGEST_WAIT_OF_LONG_REQUEST : LONGEST_WAIT;
  const isOnline = () => connection?.isOnline() !== false;
  let length = 1;
  let waited = 0;

  /** Resolves to false if the device stays offline for long or the request was cancelled. */
  async function wait(ms: number, isInVain = () => false): Promise<boolean> {
    if (signal?.aborted) return false;
    onWait?.();
    let end = () => {};
    const ended = new Promise<void>((resolve) => (end = resolve));
    const stops = [
      timers.after(ms, () => isOnline() && end()),
      isPatient ? undefined : timers.after(LONGEST_WAIT * firstPause.ms, end),
      connection?.subscribe((online) => (online || isInVain()) && end()),
    ];
    signal?.addEventListener('abort', end);
    await ended;
    signal?.removeEventListener('abort', end);
    for (const stop of stops) stop?.();
    return isOnline() && !signal?.aborted;
  }

  /** While the page tells the person that it is offline, only patient requests wait. */
  const mayWait = () => isPatient || !connection?.saysOffline?.();

  return {
    maySend: () => isOnline() && mayWait(),
    /** Resolves to whether a request may be sent that has not been sent before. */
    async untilOnline(): Promise<boolean> {
      // The site may be back since the page has last looked.
      if (!mayWait()) return isOnline() && (await connection?.siteAnswers?.()) === true;
      return (await wait(0, () => !mayWait())) && mayWait();
    },
    async next(): Promise<boolean> {
      if (waited >= most && !isPatient) return false;
      const pause = length;
      waited += pause;
      length = Math.min(2 * length, LONGEST_PAUSE);
      return wait(pause * firstPause.ms);
    },
    /** The next pause is short again. */
    shorten: () => void (length = 1),
  };
}
