/*
 * Tests the tool call detail store together with the retries that repeat its failed reads.
 * `openStore` connects both to a site, a clock and a connection that the test moves by hand. The
 * tests then open and close lines of one tool call and count the requests.
 */
import { createHandSite, nextTurn } from '@velmora/test-kit/ai-agent/hand-site';
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createReadRetries } from '../visit/read-retries';
import { createToolCallDetailStore } from './tool-call-detail-store';

const address = { conversationId: 'A', messageId: 'm', position: 1 };
const detail = { position: 1, name: 'read_file', status: 'done', arguments: '{}', result: '內容' };

function openStore(online: boolean) {
  const [site, timers, connectivity] = [createHandSite(), createHandTimers(), createHandConnectivity(online)];
  const store = createToolCallDetailStore({ http: site.http, connectivity });
  createReadRetries(connectivity, [store], timers).start();
  const state = () => Object.values(store.getState().entries)[0]?.state;
  return { site, timers, connectivity, open: store.getState().open, state };
}

test('the details of a tool call that is opened in two places while offline are read once, when the connection returns', async () => {
  const { site, connectivity, open, state } = openStore(false);
  const closeThird = open(address);
  open(address);
  open(address);
  // Each `open` adds a line of its own, so closing the third one twice removes just that line, and
  // the other two still wait for the connection.
  closeThird();
  closeThird();
  expect(state()).toBe('needs-connection');

  connectivity.set(true);
  (await site.next()).answer({ data: detail });
  await expect.poll(state).toBe('ready');
  open(address);
  await nextTurn();
  expect(site.requests).toHaveLength(1);
});

test('details that could not be read are requested again at intervals, but only while the tool call is open somewhere', async () => {
  const { site, timers, open, state } = openStore(true);
  const close = open(address);
  (await site.next()).answer({}, 404);
  await expect.poll(state).toBe('failed');
  // Without an open line `needsRetry` is false, so the minute passes without a second request.
  close();
  await timers.pass(60_000);

  // Opening a failed call sends nothing itself. It makes the store notify the retries, whose next
  // attempt falls within the 5000 ms below.
  open(address);
  await nextTurn();
  expect([state(), site.requests.length]).toEqual(['failed', 1]);
  await timers.pass(5000);
  (await site.next()).answer({ data: detail });
  await expect.poll(state).toBe('ready');
});
