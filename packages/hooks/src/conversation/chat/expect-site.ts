import { conversationEndpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import { readThroughGap } from '@velmora/core/http/read-through-gap';

/**
 * Called before each message between people. If one were sent into a gap of the connection, nobody would know whether it has
 * arrived. A read can be lost without harm, so it waits until the site responds. If this rejects, the message has certainly
 * not been sent.
 */
export async function expectSite(http: HttpClient, conversationId: string): Promise<void> {
  await readThroughGap(http, (options) =>
    // Any other response of the site will say the same about the message.
    call(http, conversationEndpoints.read, { params: { conversationId }, ...options }).catch(() => null),
  );
}
