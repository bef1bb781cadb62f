import type { Endpoint } from './endpoint';
import type { HttpClient, HttpSendOptions } from './http-client';
import { failedInGap, isBusy, NoResponseError, ReadGivenUp, asFailedRead } from './request-failures';
import { createRetryPauses } from './retry-pauses';
import { LONG_ANSWER_WITHIN_MS, type Sending, sendWithTimeLimit } from './send-with-time-limit';

/**
 * Ends a read whose connection has died without a word. Its screen, and each later read of the same data, would wait until
 * the window is reloaded. The time begins anew with each part that arrives, because a long list may take minutes.
 */
const READ_WITHIN_MS = 120_000;
/** After this time without a response, or its next part, the page finds out whether the site can still be reached. */
const SILENT_MS = 10_000;
/** A read may fail again and again although the site can be reached. After so many tries, the person is told. */
const MOST_TRIES = 5;

/**
 * Sends a request that only reads. After a gap, it is sent again by itself. If the site stays away, it fails as soon as the
 * page says that it is offline: its screen then reads again when the connection is back. A patient read goes on trying.
 */
export async function sendRead(
  { connection }: Pick<HttpClient, 'connection'>,
  { isLong }: Endpoint,
  read: Sending & { isPatient: boolean | undefined },
): Promise<unknown> {
  const { timers, options, isPatient } = read;
  const pauses = createRetryPauses({ timers, connection, signal: options.signal, isPatient });
  for (let tries = 1; ; tries += 1) {
    try {
      return await firstResponse(connection, read, isLong ? LONG_ANSWER_WITHIN_MS : READ_WITHIN_MS);
    } catch (error) {
      const mayWork = isPatient
        ? failedInGap(error) || isBusy(error)
        : failedInGap(error) &&
          !(error instanceof ReadGivenUp) &&
          tries < MOST_TRIES &&
          (await connection?.siteAnswers?.());
      if (!mayWork || !(await pauses.next())) throw asFailedRead(error);
    }
  }
}

/**
 * The connection of a request may have died in a gap although the site responds again. So the read is then sent once more,
 * beside the first one, on which the site may still be at work. The first response counts. Once the page knows that the site
 * cannot be reached, the requests that are out are given up: a browser opens only a few connections, and waits behind them.
 */
async function firstResponse(
  connection: HttpClient['connection'],
  read: Sending,
  withinMs: number,
): Promise<unknown> {
  const { timers, options } = read;
  const out = new Set<AbortController>();
  let stopFollowing: Undo | undefined;
  let cancelAsk: Undo | undefined;
  try {
    return await new Promise<unknown>((resolve, reject) => {
      const send = () => {
        const stop = new AbortController();
        out.add(stop);
        const signal = options.signal ? AbortSignal.any([options.signal, stop.signal]) : stop.signal;
        sendWithTimeLimit({ timers, options: { ...options, signal }, send: sendOnce }, withinMs, true).then(
          (answer) => {
            out.delete(stop);
            resolve(answer);
          },
          (error: unknown) => {
            out.delete(stop);
            const reason: unknown = stop.signal.aborted ? stop.signal.reason : error;
            const mayWorkBeside = failedInGap(error) || error instanceof NoResponseError;
            if (out.size === 0 || !mayWorkBeside) reject(reason as Error);
          },
        );
      };
      const giveUp = () => {
        for (const stop of out) stop.abort(new ReadGivenUp());
        out.clear();
      };
      const askSite = async () => {
        if (!(await connection!.siteAnswers!())) giveUp();
        else if (out.size === 1) send();
      };
      const askIfSilent = () => {
        cancelAsk?.();
        cancelAsk = connection?.siteAnswers && timers.after(SILENT_MS, () => void askSite());
      };
      const sendOnce = (sent: HttpSendOptions) => {
        const onPart = () => {
          askIfSilent();
          sent.onPart?.();
        };
        return read.send({ ...sent, onPart });
      };
      send();
      askIfSilent();
      stopFollowing = connection?.subscribe((online) => {
        if (!online) giveUp();
        // The page may report twice that the connection is back: for itself, and for its rows.
        else if (out.size < 2) send();
      });
    });
  } finally {
    stopFollowing?.();
    cancelAsk?.();
    for (const stop of out) stop.abort();
  }
}

type Undo = () => void;
