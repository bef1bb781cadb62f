/*
 * Checks on a hand-driven clock when a debounced save sends its edits, what each request contains
 * and which state it leaves behind. `setUp` builds a save whose `send` records the time and patch
 * of each request, then settles it 100 ms later. The tests queue edits, pass time and compare the
 * record with the state in the store. They cover merging, the order of requests, failure,
 * repeating with a connection, and edits that are held back.
 */
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { HttpError } from '../http/http-client';
import { ALWAYS_ONLINE } from '../platform/always-online';
import { createDebouncedSave, type DebouncedSaveOptions } from './debounced-save';

interface Card {
  name: string;
  ticks: string;
}

/** Every request takes 100 ms. Those whose numbers are in `refused` fail. */
function setUp(refused: number[] = [], options: Partial<DebouncedSaveOptions<Card>> = {}) {
  // Time moves only when a test calls `timers.pass`, so the expected times are exact.
  const timers = createHandTimers();
  const sent: { at: number; patch: Partial<Card> }[] = [];
  // `at` is measured from here, so the expected times start at 0 whatever the clock shows.
  const start = timers.now();
  let mayStart = true;
  // The options are spread last, so a test can replace `send` itself. `sent` then stays empty.
  const save = createDebouncedSave<Card>({
    timers,
    mayStart: () => mayStart,
    send(patch) {
      // `push` returns the new length, so the first request has number 1, and `refused` of `[1]`
      // fails just that one.
      const turn = sent.push({ at: timers.now() - start, patch });
      return new Promise((resolve, reject) => {
        timers.after(100, () => (refused.includes(turn) ? reject(new Error('refused')) : resolve(null)));
      });
    },
    ...options,
  });
  return {
    timers,
    save,
    sent,
    state: () => save.store.getState().state,
    hold(held: boolean) {
      mayStart = !held;
    },
  };
}

test('edits are sent together, once the pause after the last one is over', async () => {
  const { save, sent, timers, state } = setUp();
  // This pause would end at 600. The second `queue` at 100 replaces it with one of 50 ms, so one
  // request leaves at 150 with the newer name.
  save.queue({ name: 'A' }, 600);
  await timers.pass(100);
  save.queue({ name: 'B', ticks: 'x' }, 50);
  // Queueing alone does not change the state. It becomes `saving` when a request starts.
  expect(state()).toBe('idle');
  await timers.pass(1000);
  expect(sent).toEqual([{ at: 150, patch: { name: 'B', ticks: 'x' } }]);
  expect(state()).toBe('saved');
});

test('a flush waits for the request before it', async () => {
  const { save, sent, timers, state } = setUp();
  save.queue({ name: 'A' }, 0);
  // Nothing is running, so this request starts at once, at 0, and ends at 100. The next flush has
  // to queue behind it.
  void save.flush();
  save.queue({ name: 'B' }, 600);
  const ended = save.flush().then(() => timers.now());
  await timers.pass(99);
  expect(sent).toHaveLength(1);
  await timers.pass(1);
  expect([sent[1], state()]).toEqual([{ at: 100, patch: { name: 'B' } }, 'saving']);
  const before = timers.now();
  await timers.pass(500);
  // The second request runs from 100 to 200, and the flush resolves when it ends, not when the 500
  // ms have passed.
  expect((await ended) - before).toBe(100);
});

test('the edits of a failed request are sent again together with newer ones', async () => {
  const { save, sent, timers, state } = setUp([1]);
  save.queue({ name: 'A', ticks: 'x' }, 0);
  await timers.pass(100);
  expect(state()).toBe('error');
  // The failed patch is back among the waiting edits, so the new name is laid over it and `ticks`
  // is kept. Without a connection nothing is repeated by itself, and this pause sends the second
  // request.
  save.queue({ name: 'B' }, 600);
  await timers.pass(1000);
  expect(sent.map(({ patch }) => patch)).toEqual([
    { name: 'A', ticks: 'x' },
    { name: 'B', ticks: 'x' },
  ]);
});

test('with a connection, a failed request is repeated until the site has taken or refused it', async () => {
  const { save, sent, timers, state } = setUp([1, 2], { connection: ALWAYS_ONLINE });
  save.queue({ name: 'A' }, 0);
  await timers.pass(60_000);
  expect([sent.length, state()]).toEqual([3, 'saved']);
  // After the success no timer is left, so even ten more minutes add no request.
  await timers.pass(600_000);
  expect(sent).toHaveLength(3);

  const connectivity = createHandConnectivity(false);
  const offline = setUp([1], { connection: connectivity });
  offline.save.queue({ name: 'A' }, 0);
  await offline.timers.pass(600_000);
  // The wait after the failure is over, but the repeat is held until the connection is back.
  expect(offline.sent).toHaveLength(1);
  connectivity.set(true);
  await offline.timers.pass(100);
  expect([offline.sent.length, offline.state()]).toEqual([2, 'saved']);

  let tries = 0;
  const refuse = async () => {
    tries += 1;
    throw new HttpError(422, '');
  };
  const refused = setUp([], { connection: ALWAYS_ONLINE, send: refuse });
  refused.save.queue({ name: 'A' }, 0);
  await refused.timers.pass(600_000);
  // A 422 is an answer from the site that is not worth repeating, so there is one try and the
  // error stays.
  expect([tries, refused.state()]).toEqual([1, 'error']);
});

test('the old value of a failed request never replaces a newer one that is already waiting', async () => {
  const { save, sent, timers, state } = setUp([1]);
  save.queue({ name: 'A', ticks: 'x' }, 0);
  await timers.pass(50);
  save.queue({ name: 'B' }, 600);
  // The first request still runs until 100, so this patch is already queued when it fails. The old
  // edits must be merged under that patch: put back among the waiting ones, the old name would be
  // sent after the newer one.
  void save.flush();
  await timers.pass(1000);
  // Sends nothing if the merge left no edits waiting, so a third request here would reveal an old
  // value.
  void save.flush();
  await timers.pass(1000);
  expect(sent.map(({ patch }) => patch)).toEqual([
    { name: 'A', ticks: 'x' },
    { name: 'B', ticks: 'x' },
  ]);
  expect(state()).toBe('saved');
});

test('edits that were held back are sent with the next flush', async () => {
  const { save, sent, timers, state, hold } = setUp();
  hold(true);
  save.queue({ name: 'A' }, 10);
  await timers.pass(1000);
  // The pause ended at 10, but `mayStart` returned false, so the edit stays waiting and no request
  // changes the state.
  expect([sent, state()]).toEqual([[], 'idle']);
  hold(false);
  await timers.pass(1000);
  // Permission alone starts nothing, because no timer is left. It takes a `queue` or `flush`.
  expect(sent).toEqual([]);
  void save.flush();
  await timers.pass(1000);
  expect(sent).toEqual([{ at: 2000, patch: { name: 'A' } }]);
});
