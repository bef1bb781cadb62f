/*
 * With timers moved by hand, checks that a send without an answer blocks its own place until
 * `MOST_SEND_MS` has passed, while another place goes on.
 */
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createSendsInOrder, MOST_SEND_MS } from './sends-in-order';

test('a message waits for the one before it, but not for ever', async () => {
  const timers = createHandTimers();
  const send = createSendsInOrder(timers);
  const sent: string[] = [];
  // This promise never settles, so only the time limit can reject it.
  const first = send(() => new Promise(() => sent.push('一')), 'chat').catch(() => sent.push('一 failed'));
  const second = send(async () => sent.push('二'), 'chat');
  await send(async () => sent.push('elsewhere'), 'other');
  expect(sent).toEqual(['一', 'elsewhere']);
  await timers.pass(MOST_SEND_MS);
  await Promise.all([first, second]);
  expect(sent).toEqual(['一', 'elsewhere', '一 failed', '二']);
});
