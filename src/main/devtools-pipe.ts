import type { Readable, Writable } from 'node:stream';
import { isRecord } from '@velmora/core/value/is-record';
import { parsedJson } from '@velmora/core/json/parsed-json';

/*
 * The framing of the Chrome DevTools Protocol on a pipe: each message is one JSON object, followed by a zero byte.
 */

/** The `stdio` of a browser started with `--remote-debugging-pipe`: it reads descriptor 3 and writes descriptor 4. */
export const DEVTOOLS_STDIO = ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'] as const;

export interface DevToolsCommand {
  id: number;
  method: string;
  params: object;
  sessionId: string | undefined;
}

/** A response has an `id`; an event has a `method`. */
export interface DevToolsMessage {
  id?: number;
  result?: unknown;
  error?: { message?: string };
  method?: string;
  params?: unknown;
  sessionId?: string;
}

export function writeCommand(toBrowser: Writable, { id, method, params, sessionId }: DevToolsCommand): void {
  toBrowser.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
}

/**
 * A message can be as large as a web page makes it, and one that is much larger than this would not fit in a string.
 */
const MOST_MESSAGE_BYTES = 200 * 1024 * 1024;
/** A browser writes the id of a response first. */
const ID_OF_RESPONSE = /^\{"id":(\d+)/;
export const RESPONSE_TOO_LONG = 'The page has too much content for this.';

/**
 * Calls `take` with the complete messages of each read. Messages are separated before they are decoded, since a read
 * may end inside a character. A message that is too long or is not a JSON object is dropped, but a response that is too
 * long becomes an error, or its command would wait for ever.
 */
export function readMessages(
  fromBrowser: Readable,
  take: (messages: DevToolsMessage[]) => void,
  { mostEventBytes = MOST_MESSAGE_BYTES, mostResponseBytes = MOST_MESSAGE_BYTES } = {},
): void {
  let unread: Buffer[] = [];
  let size = 0;
  let most = mostEventBytes;
  let tooLong: DevToolsMessage | null = null;
  const keep = (bytes: Buffer) => {
    if (most === 0) return;
    size += bytes.length;
    unread.push(bytes);
    if (size <= most) return;
    const id = ID_OF_RESPONSE.exec(Buffer.concat(unread).toString('latin1', 0, 30))?.[1];
    most = id !== undefined && size <= mostResponseBytes ? mostResponseBytes : 0;
    if (most > 0) return;
    unread = [];
    if (id !== undefined) tooLong = { id: Number(id), error: { message: RESPONSE_TOO_LONG } };
  };

  fromBrowser.on('data', (piece: Buffer) => {
    const messages: DevToolsMessage[] = [];
    let start = 0;
    for (let end = piece.indexOf(0); end !== -1; end = piece.indexOf(0, start)) {
      keep(piece.subarray(start, end));
      const message = tooLong ?? parsedJson(Buffer.concat(unread).toString('utf8'));
      if (isRecord(message)) messages.push(message);
      unread = [];
      tooLong = null;
      size = 0;
      most = mostEventBytes;
      start = end + 1;
    }
    keep(piece.subarray(start));
    take(messages);
  });
}
