/*
 * Presses a start button repeatedly while every request loses its response, and records which key
 * each attempt sends.
 */
import { markOutcomeUnknown } from '@velmora/core/http/request-failures';
import { handHttp } from '@velmora/test-kit/hand-http';
import { passTime } from '@velmora/test-kit/pass-time';
import { expect, test } from 'vitest';
import { sendStart } from './start-keys';

test('the key of a start without a response is sent again, but no longer once two minutes of searching have found no run', async () => {
  const { http } = handHttp();
  const keys: string[] = [];
  const press = () =>
    sendStart(http, {
      act: 'run',
      version: '1',
      async request(key) {
        keys.push(key);
        // Without this mark the failure would count as settled, and the second press would get a
        // new key.
        throw markOutcomeUnknown(new TypeError('Failed to fetch'));
      },
      find: async () => undefined,
      onFound() {},
    }).catch(() => {});
  await press();
  await press();
  expect(keys[1]).toBe(keys[0]);

  // The second press aborted the first search, so its own search must run out here.
  await passTime(300_000);
  await press();
  expect(keys[2]).not.toBe(keys[0]);
});
