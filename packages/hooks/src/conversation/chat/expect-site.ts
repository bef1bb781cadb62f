import { conversationEndpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import { OfflineError } from '@velmora/core/http/request-failures';

/** A message waits this long for a site that does not respond. Then it stands in its list as failed. */
const LONGEST_GAP_MS = 30_000;

/**
 * Called before each message between people. If one were sent into a gap of the connection, nobody would know whether it has
 * arrived. A read can be lost without harm, so it waits until the site responds. Rejects once the page says that it is
 * offline, or if that takes too long: the message has certainly not been sent then.
 */
export async function expectSite(http: HttpClient, conversationId: string): Promise<void> {
  const { connection, timers } = http;
  const stop = new AbortController();
  const { signal } = stop;
  const isOffline = () => connection?.saysOffline?.() ?? connection?.isOnline() === false;
  const stopIfOffline = () => isOffline() && stop.abort(new OfflineError());
  const stopFollowing = connection?.subscribe(stopIfOffline);
  const cancelTimer = timers.after(LONGEST_GAP_MS, () => stop.abort(new Error('The site does not respond.')));
  try {
    stopIfOffline();
    signal.throwIfAborted();
    await call(http, conversationEndpoints.read, { params: { conversationId }, signal, isPatient: true });
  } catch {
    // Any other response of the site will say the same about the message.
    signal.throwIfAborted();
  } finally {
    stopFollowing?.();
    cancelTimer();
  }
}
