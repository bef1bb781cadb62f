import type { Timers } from '../time/timers';
import { withinTime } from '../time/within-time';
import type { HttpSendOptions } from './http-client';
import { NoResponseError } from './request-failures';

/** The time limit of a request that declares `isLong`. It ends only what hangs: no work of the site takes so long. */
export const LONG_ANSWER_WITHIN_MS = 900_000;
/** A request with a large body gets more time: as much as an upload takes at this speed. */
const BYTES_A_MS = 10;

export interface Sending {
  timers: Pick<Timers, 'after'>;
  options: HttpSendOptions;
  send(options: HttpSendOptions): Promise<unknown>;
}

/** For a stream, the time limit ends with its first part. */
export function sendWithTimeLimit(
  { timers, options, send }: Sending,
  answerMs: number,
  /**
   * For a read, the time begins anew with each part that arrives, because a long list may take minutes on a slow
   * connection.
   */
  isRead = false,
): Promise<unknown> {
  const ms = answerMs + bytesOf(options) / BYTES_A_MS;
  const stop = new AbortController();
  const signal = options.signal ? AbortSignal.any([options.signal, stop.signal]) : stop.signal;
  let onPart = () => {};
  const sent = send({ ...options, signal, ...(isRead && { onPart: () => onPart() }) });
  return withinTime(
    (restart) => {
      onPart = restart;
      return sent;
    },
    ms,
    timers,
    () => {
      const late = new NoResponseError(`No response within ${ms} ms.`);
      stop.abort(late);
      return late;
    },
  );
}

function bytesOf({ json, formData }: HttpSendOptions): number {
  if (!formData) return json === undefined ? 0 : JSON.stringify(json).length;
  return [...formData.values()].reduce(
    (sum, each) => sum + (typeof each === 'string' ? each.length : each.size),
    0,
  );
}
