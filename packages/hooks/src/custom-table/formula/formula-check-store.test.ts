/*
 * Tests the typing pause, the dropping of outdated checks and the repeats of the formula check
 * store. Timers, connectivity and HTTP are driven by hand: a test types with `want`, lets time
 * pass, answers a request by its index and reads what the store settled on.
 */
import { HttpError } from '@velmora/core/http/http-client';
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { handHttp } from '@velmora/test-kit/hand-http';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createFormulaCheckStore } from './formula-check-store';

function openCheck() {
  const timers = createHandTimers();
  const connectivity = createHandConnectivity();
  const { http, requests } = handHttp();
  const store = createFormulaCheckStore(connectivity, timers);
  return {
    timers,
    connectivity,
    requests,
    want: (formula: string | null) =>
      store.getState().want(http, formula === null ? null : JSON.stringify({ formula })),
    isRefused: () => store.getState().settled?.isRefused,
    // Gives the formula and the `ok` of its answer, such as `['c', false]`. The second part is
    // null when the check got no answer.
    settled() {
      const { settled } = store.getState();
      return settled && [JSON.parse(settled.question).formula, settled.answer?.ok ?? null];
    },
  };
}

test('only the newest formula gets a result', async () => {
  const { want, timers, requests, settled } = openCheck();
  want('a');
  await timers.pass(400);
  want('b');
  // The pause of 500 ms starts again with 'b', so 'a' is never sent and request 0 is for 'b'.
  await timers.pass(499);
  expect(requests.calls).toHaveLength(0);
  await timers.pass(1);
  want('c');
  await requests.at(0).answer({ ok: true });
  expect(settled()).toBeNull();
  await timers.pass(500);
  await requests.at(1).answer({ ok: false });
  expect(settled()).toEqual(['c', false]);

  want('d');
  await timers.pass(500);
  // Request 2 is already on its way, so its answer must be ignored; the result of 'c' stays.
  want(null);
  await requests.at(2).answer({ ok: true });
  expect(settled()).toEqual(['c', false]);
});

test('a check without a response is repeated until there is one', async () => {
  const { want, timers, connectivity, requests, settled, isRefused } = openCheck();
  want('a');
  await timers.pass(500);
  connectivity.set(false);
  await requests.at(0).fail(new HttpError(500, ''));
  expect(isRefused()).toBe(false);
  expect(settled()).toEqual(['a', null]);
  // While offline, not even ten minutes lead to another request.
  await timers.pass(600_000);
  expect(requests.calls).toHaveLength(1);
  connectivity.set(true);
  await timers.pass(0);
  await requests.at(1).fail(new HttpError(500, ''));
  // Once online, the second failure is followed by a further try within a minute.
  await timers.pass(60_000);
  await requests.at(2).answer({ ok: true });
  expect(settled()).toEqual(['a', true]);

  // A refused formula is not checked again, because the site would refuse it again.
  want('b');
  await timers.pass(500);
  await requests.at(3).fail(new HttpError(422, ''));
  expect([isRefused(), settled()]).toEqual([true, ['b', null]]);
  await timers.pass(600_000);
  expect(requests.calls).toHaveLength(4);
});
