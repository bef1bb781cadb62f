import type { HttpClient } from './http-client';
import { OfflineError } from './request-failures';

/** A press waits this long for a site that does not respond. */
const LONGEST_GAP_MS = 30_000;

/**
 * For a read that must come before a change, such as whether the change is allowed now. `read` gets the options for its
 * `call`, which then waits until the site responds. It rejects with an `OfflineError` once the page says that it is offline,
 * or if that takes too long. A screen that only shows data needs no such read, since it reads again by itself after a gap.
 */
export async function readThroughGap<Answer>(
  { connection, timers }: Pick<HttpClient, 'connection' | 'timers'>,
  read: (options: { signal: AbortSignal; isPatient: true }) => Promise<Answer>,
): Promise<Answer> {
  const stop = new AbortController();
  const { signal } = stop;
  const isOffline = () => connection?.saysOffline?.() ?? connection?.isOnline() === false;
  const giveUp = () => stop.abort(new OfflineError());
  const stopIfOffline = () => isOffline() && giveUp();
  const stopFollowing = connection?.subscribe(stopIfOffline);
  const cancelTimer = timers.after(LONGEST_GAP_MS, giveUp);
  try {
    stopIfOffline();
    signal.throwIfAborted();
    return await read({ signal, isPatient: true }).finally(() => signal.throwIfAborted());
  } finally {
    stopFollowing?.();
    cancelTimer();
  }
}
