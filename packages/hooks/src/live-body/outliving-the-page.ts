import type { HttpClient, HttpSendOptions } from '@velmora/core/http/http-client';
import type { Unsent } from '@velmora/editor/collab/update-outbox';

/** Browsers refuse a keep-alive request if all running ones together have more than 64 KiB. */
const KEEP_ALIVE_BYTES = 60_000;

/** Updates are sent as base64, which is a third longer, and a title may be sent at the same time. */
const SURE_UPDATE_BYTES = 40_000;

/**
 * While the page is being closed, requests are sent with `keepalive`, so that the browser finishes them. One that is
 * too large is sent normally, and only arrives if the page was just hidden.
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
    ...http,
    // A request that waited for an earlier response would never be sent when the page is closed, so all are sent at
    // once.
    inTurn: (thing, write) => (isLeaving() || !http.inTurn ? write() : http.inTurn(thing, write)),
    send: (path, options) => outliving(options, (given) => http.send(path, given)),
    json: (path, options) => outliving(options, (given) => http.json(path, given)),
  };
}

/** Whether these updates may be lost if they are sent while the page is being closed. */
export const leaveMayLose = ({ bytes, sendingAgain }: Unsent) =>
  bytes > 0 && (sendingAgain || bytes > SURE_UPDATE_BYTES);
