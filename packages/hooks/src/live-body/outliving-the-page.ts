import type { HttpClient, HttpSendOptions } from '@velmora/core/http/http-client';
import type { Unsent } from '@velmora/editor/collab/update-outbox';

/** The browser refuses a keep-alive request when all of them under way would carry more than 64 KiB together. */
const KEEP_ALIVE_BYTES = 60_000;

/** Updates travel as base64, a third longer, and a title may go beside them. */
const SURE_UPDATE_BYTES = 40_000;

/**
 * While the page leaves, its writes are sent so that they outlive it. One that is too large for that goes as a
 * plain request, which arrives as long as the page is only hidden.
 */
export function outlivingThePage(http: HttpClient, isLeaving: () => boolean): HttpClient {
  let bytesUnderWay = 0;

  async function outliving<Result>(
    options: HttpSendOptions | undefined,
    request: (options?: HttpSendOptions) => Promise<Result>,
  ): Promise<Result> {
    if (!isLeaving() || !options || options.formData || (options.method ?? 'GET') === 'GET')
      return request(options);
    const bytes = new TextEncoder().encode(JSON.stringify(options.json)).length;
    if (bytesUnderWay + bytes > KEEP_ALIVE_BYTES) return request(options);

    bytesUnderWay += bytes;
    try {
      return await request({ ...options, keepalive: true });
    } finally {
      bytesUnderWay -= bytes;
    }
  }

  return {
    // What waits for an earlier response as the page goes is never sent.
    inTurn: (thing, write) => (isLeaving() || !http.inTurn ? write() : http.inTurn(thing, write)),
    send: (path, options) => outliving(options, (given) => http.send(path, given)),
    json: (path, options) => outliving(options, (given) => http.json(path, given)),
  };
}

/** Whether a send made as the page goes may fail to deliver these updates. */
export const leaveMayLose = ({ bytes, sendingAgain }: Unsent) =>
  bytes > 0 && (sendingAgain || bytes > SURE_UPDATE_BYTES);
