import { dispatchReplyEvent, type StreamHandlers } from './reply-events';

const EVENT_LINE = 'event: ';
const DATA_LINE = 'data: ';

/** Reads a reply's events to the end of the body. Rejects if the connection breaks or `signal` aborts. */
export async function readSseStream(
  response: Response,
  handlers: StreamHandlers,
  signal?: AbortSignal,
): Promise<void> {
  if (!response.body) throw new Error('The response has no body.');
  // The decoder keeps a character whose bytes are split between two chunks until it is complete.
  const reader = response.body.pipeThrough(new TextDecoderStream(), { signal }).getReader();

  let unread = '';
  for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
    unread = parseSSEEvents(unread + piece.value, handlers);
  }
  // The last line of a body may lack its line feed.
  parseSSEEvents(`${unread}\n`, handlers);
}

/** Handles each complete event in `buffer`. Returns the rest, which belongs before the next chunk. */
export function parseSSEEvents(buffer: string, handlers: StreamHandlers): string {
  const lines = buffer.split('\n');
  const unfinished = lines.length - 1;
  let open: { name: string; line: number } | null = null;

  for (const [index, line] of lines.slice(0, unfinished).entries()) {
    if (line.startsWith(EVENT_LINE)) {
      open = { name: line.slice(EVENT_LINE.length), line: index };
    } else if (line.startsWith(DATA_LINE) && open?.name) {
      try {
        dispatchReplyEvent(open.name, JSON.parse(line.slice(DATA_LINE.length)), handlers);
      } catch {
        // One broken event must not end the reply.
      }
      open = null;
    }
  }
  return lines.slice(open?.line ?? unfinished).join('\n');
}
