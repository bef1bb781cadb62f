/*
 * Feeds hand-written event text to the stream reader and compares the handler calls that come out
 * of it. The stream tests give `readSseStream` a body, which covers decoding, joining of chunks
 * and aborting. The others call `parseSSEEvents` with one string, where the return value is the
 * text kept for the next chunk.
 */
import { aiReply } from '@velmora/test-kit/ai-agent/ai-records';
import { expect, test } from 'vitest';
import { parseSSEEvents, readSseStream } from './read-sse-stream';
import type { StreamHandlers } from './reply-events';

const event = (name: string, data: unknown) => `event: ${name}\ndata: ${JSON.stringify(data)}\n\n`;

/**
 * The proxy answers every handler name with a recorder, so `heard` keeps the order of the calls
 * and also shows a call that a test did not expect.
 */
function listening() {
  const heard: unknown[][] = [];
  const handlers: StreamHandlers = new Proxy(
    {},
    {
      get:
        (_, name) =>
        (...values: unknown[]) =>
          heard.push([name, ...values]),
    },
  );
  return { heard, handlers };
}

test('a stream is read completely, even byte by byte, with a broken line and without a last line feed', async () => {
  // The middle event has cut-off JSON, which makes `JSON.parse` throw. `trimEnd` removes the line
  // feeds after the last event, so it is handled only because the reader adds one at the end.
  const text =
    event('text', { text: '中文' }) +
    'event: text\ndata: {"text": \n\n' +
    event('complete', aiReply('r')).trimEnd();
  const bytes = new TextEncoder().encode(text);
  const body = new ReadableStream({
    start(controller) {
      // With one byte per chunk, the three bytes of 中 arrive separately, as do the letters of
      // `event: `.
      for (const byte of bytes) controller.enqueue(Uint8Array.of(byte));
      controller.close();
    },
  });
  const { heard, handlers } = listening();

  await readSseStream(new Response(body), handlers);

  expect(heard).toEqual([
    ['onText', '中文'],
    ['onComplete', aiReply('r')],
  ]);
});

test('reading a body that never ends stops when the signal aborts', async () => {
  const stop = new AbortController();
  // This body never delivers or closes, so only the abort can settle the read.
  const reading = readSseStream(new Response(new ReadableStream()), {}, stop.signal);
  stop.abort();
  await expect(reading).rejects.toMatchObject({ name: 'AbortError' });
});

// The rest starts at the last event line that still waits for its data. In the third row `event:
// complete` replaces `event: text`, so the rest begins there and includes the comment line.
test.each([
  ['event: text\ndata: {"text":"a"}\n', ''],
  ['event: complete\n', 'event: complete\n'],
  ['event: text\nevent: complete\n: comment\ndata: {"id', 'event: complete\n: comment\ndata: {"id'],
  ['data: {}\neve', 'eve'],
])('of %j, the text %j remains for the next chunk', (buffer, rest) => {
  expect(parseSSEEvents(buffer, {})).toBe(rest);
});

test.each([
  ['an unknown name', event('ping', {})],
  ['a name that ends in a carriage return', 'event: text\r\ndata: {"text":"a"}\n'],
  ['data without a name', 'data: {"text":"a"}\n'],
  ['a name without data', 'event: error\n'],
  ['words that are no text', event('text', { text: 3 })],
  ['a call without a name', event('tool_call', { position: 1 })],
  ['a result without a status', event('tool_result', { position: 1, name: 'ls' })],
  ['a started task without its message', event('task_started', { conversation_id: 'A', message: 'm' })],
  ['a row without an id', event('complete', {})],
])('%s is dropped, and the next event is read', (_, broken) => {
  const { heard, handlers } = listening();
  // Both events share one buffer, so a name left open by the broken one would spoil the next.
  parseSSEEvents(broken + event('text', { text: 'next' }), handlers);
  expect(heard).toEqual([['onText', 'next']]);
});

test('an error without a message gets one, and a handler that throws does not end the reading', () => {
  const sentences: string[] = [];
  // The throw from `onText` is caught for that event alone, so the loop still reaches the error
  // event.
  parseSSEEvents(event('text', { text: 'a' }) + event('error', { message: '' }), {
    onText() {
      throw new Error('broken');
    },
    onError: (sentence) => sentences.push(sentence),
  });
  expect(sentences).toEqual(['Stream error']);
});
