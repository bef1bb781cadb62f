import { conversationEndpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import { failedInGap, NoResponseError, OfflineError } from '@velmora/core/http/request-failures';
import { firstPause } from '@velmora/core/http/retry-pauses';

/** A message waits this long for a site that does not respond. Then it stands in its list as failed. */
const LONGEST_GAP_MS = 30_000;
/** The pause between two tries, as a multiple of the first pause of a request. */
const PAUSE = 2;

/**
 * Called before each message between people. If one were sent into a gap of the connection, nobody would know whether it has
 * arrived. A read can be lost without harm, so it waits until the site responds. Rejects once the device is offline, which the
 * send box says too, or if that takes too long: the message has certainly not been sent then.
 */
export async function expectSite(http: HttpClient, conversationId: string): Promise<void> {
  const { line, timers } = http;
  const stop = new AbortController();
  const { signal } = stop;
  const stopIfOffline = () => line?.isOnline() === false && stop.abort(new OfflineError());
  const stopFollowing = line?.subscribe(stopIfOffline);
  const cancelTimer = timers.after(LONGEST_GAP_MS, () => stop.abort(new Error('The site does not respond.')));
  try {
    stopIfOffline();
    signal.throwIfAborted();
    // The page may only notice later that the site is back, and would refuse the message until then.
    const isNoticed = async () => !line?.saysOffline?.() || (await line.siteAnswers?.()) === true;
    while (!((await responds(http, conversationId, signal)) && (await isNoticed()))) {
      await new Promise<void>((resolve) => void timers.after(PAUSE * firstPause.ms, resolve));
      signal.throwIfAborted();
    }
  } finally {
    stopFollowing?.();
    cancelTimer();
  }
}

async function responds(http: HttpClient, conversationId: string, signal: AbortSignal): Promise<boolean> {
  try {
    await call(http, conversationEndpoints.read, { params: { conversationId }, signal });
    return true;
  } catch (error) {
    signal.throwIfAborted();
    const isGap = [OfflineError, NoResponseError].some((kind) => error instanceof kind) || failedInGap(error);
    // Any other response will say the same about the message.
    return !isGap;
  }
}
