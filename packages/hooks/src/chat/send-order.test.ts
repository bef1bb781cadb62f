import { HttpError } from '@velmora/core/http/http-client';
import { expect, test } from 'vitest';
import { createSendOrder } from './send-order';

test.each([
  ['a lost connection', new TypeError('Failed to fetch'), ['乙']],
  ['a refusal', new HttpError(422, ''), ['乙', '丙']],
])('after %s, only %j was tried, and later messages are sent', async (_, failure, tried) => {
  const inOrder = createSendOrder();
  const sent: string[] = [];
  const send = (words: string, error?: Error) =>
    inOrder(async () => {
      sent.push(words);
      if (error) throw error;
    }, 'chat');
  await Promise.allSettled([send('乙', failure), send('丙')]);
  expect(sent).toEqual(tried);
  await send('丁');
  expect(sent).toEqual([...tried, '丁']);
});
