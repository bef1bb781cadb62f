/*
 * Tests the connection over two in-memory streams that stand in for the pipes of Chrome. A test
 * writes messages as Chrome would and checks what the commands resolve to, what the listeners hear
 * and in which order.
 */
import { PassThrough } from 'node:stream';
import { expect, onTestFinished, test, vi } from 'vitest';
import { RESPONSE_TOO_LONG } from '../../devtools-pipe';
import { createCdpConnection } from './cdp-connection';

const CLOSED = 'The connection to Chrome closed.';
/**
 * Each message ends with a zero byte, which separates it from the next one.
 */
const framed = (...messages: object[]) => messages.map((message) => `${JSON.stringify(message)}\0`).join('');

function connect() {
  const [toChrome, fromChrome] = [new PassThrough(), new PassThrough()];
  return { connection: createCdpConnection(toChrome, fromChrome), toChrome, fromChrome };
}

test('code that awaits a response runs before later events, and those run before the end of the connection', async () => {
  const { connection, toChrome, fromChrome } = connect();
  const order: unknown[] = [];
  connection.on('Page.loaded', (params, sessionId) => order.push([params, sessionId]));
  connection.onClose(() => order.push('closed'));
  const navigating = connection.send('Page.navigate', { url: 'a' }, 's').then(async () => {
    // Fifty awaits in a row are all microtasks. They finish before a later turn of the event loop,
    // so the event must have waited for such a turn.
    for (let step = 0; step < 50; step++) await Promise.resolve();
    order.push('response');
  });
  const unanswered = connection.send('Page.reload');
  expect(String(toChrome.read())).toBe(
    '{"id":1,"method":"Page.navigate","params":{"url":"a"},"sessionId":"s"}\0{"id":2,"method":"Page.reload","params":{}}\0',
  );

  // Both messages and the end of the stream are sent together, while the second command is still
  // without a response.
  fromChrome.end(framed({ id: 1 }, { method: 'Page.loaded', sessionId: 's' }));
  await expect(unanswered).rejects.toThrow(CLOSED);
  await navigating;
  // The connection has ended by now, so this listener is called at once.
  connection.onClose(() => order.push('late'));
  expect(order).toEqual(['response', [{}, 's'], 'closed', 'late']);
  await expect(connection.send('Page.reload')).rejects.toThrow(CLOSED);
  // The refused command must not have been written to the pipe.
  expect(toChrome.read()).toBeNull();
});

test('reads a message that is split inside a character, and survives invalid data and a listener that throws', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  const { connection, fromChrome } = connect();
  connection.on('Page.loaded', () => {
    throw new Error('broken');
  });
  const response = connection.send('Page.title');
  // No command has the number 99, so that response has to be ignored.
  const messages = framed({ id: 99 }, { method: 'Page.loaded' }, { id: 1, result: { title: '標題' } });
  // Writes single bytes, which splits the characters of the title, as each takes three bytes in
  // UTF-8. Before the messages come broken JSON and a valid null that is no message.
  for (const byte of Buffer.from(`{oops\0null\0${messages}`)) fromChrome.write(Buffer.of(byte));
  expect(await response).toEqual({ title: '標題' });
});

test('a long event is dropped, and a response of the same length is not', async () => {
  const { connection, fromChrome } = connect();
  const heard: unknown[] = [];
  connection.on<{ requestId: string }>('Fetch.requestPaused', ({ requestId }) => heard.push(requestId));
  // 9 MiB is above the limit of 8 MiB for an event and below the 64 MiB for a response.
  const text = 'a'.repeat(9 * 1024 * 1024);
  const response = connection.send('Page.title');
  const paused = (requestId: string, postData: string) => ({
    method: 'Fetch.requestPaused',
    params: { requestId, postData },
  });
  fromChrome.write(framed(paused('1', text), paused('2', ''), { id: 1, result: text }));
  expect(await response).toBe(text);
  expect(heard).toEqual(['2']);
});

test('a response that is far too long fails its command, and the next one is read', async () => {
  const { connection, fromChrome } = connect();
  const [tree, title] = [connection.send('Accessibility.getFullAXTree'), connection.send('Page.title')];
  // Set up before the data is written, so that the rejection already has a handler when it comes.
  const failure = expect(tree).rejects.toThrow(RESPONSE_TOO_LONG);
  const piece = Buffer.alloc(1024 * 1024, 'a');
  fromChrome.write('{"id":1,"result":"');
  // 70 pieces of 1 MiB exceed the 64 MiB for a response. The rest must be skipped up to the zero
  // byte for the title to be read.
  for (let sent = 0; sent < 70; sent++) fromChrome.write(piece);
  fromChrome.write(`"}\0${framed({ id: 2, result: '標題' })}`);
  await failure;
  expect(await title).toBe('標題');
});

test('a refusal fails only its own command, and a detach all those of its session', async () => {
  const { connection, fromChrome } = connect();
  // The commands get the numbers 1 to 4 in this order, so number 3 is the one in the session that
  // is detached.
  const sent = Promise.allSettled(
    ['a', 'a', 'gone', 'a'].map((session) => connection.send('Any', {}, session)),
  );
  fromChrome.write(
    framed(
      { id: 1, error: { message: 'No node.' } },
      { id: 2, error: {} },
      { method: 'Target.detachedFromTarget', params: { sessionId: 'gone' } },
      { id: 4 },
    ),
  );
  expect((await sent).map((end) => (end.status === 'rejected' ? end.reason.message : end.value))).toEqual([
    'No node.',
    'Chrome refused it.',
    'The tab is gone.',
    {},
  ]);
});
