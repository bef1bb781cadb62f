import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createDebouncedSave } from './debounced-save';

interface Card {
  name: string;
  ticks: string;
}

/** Every send takes 100 ms; those counted in `refused` fail. */
function setUp(refused: number[] = []) {
  const timers = createHandTimers();
  const sent: { at: number; patch: Partial<Card> }[] = [];
  const start = timers.now();
  let mayStart = true;
  const save = createDebouncedSave<Card>({
    timers,
    mayStart: () => mayStart,
    send(patch) {
      const turn = sent.push({ at: timers.now() - start, patch });
      return new Promise((resolve, reject) => {
        timers.after(100, () => (refused.includes(turn) ? reject(new Error('refused')) : resolve(null)));
      });
    },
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

test('edits within a pause leave together, after the newest pause', async () => {
  const { save, sent, timers, state } = setUp();
  save.queue({ name: 'A' }, 600);
  await timers.pass(100);
  save.queue({ name: 'B', ticks: 'x' }, 50);
  expect(state()).toBe('idle');
  await timers.pass(1000);
  expect(sent).toEqual([{ at: 150, patch: { name: 'B', ticks: 'x' } }]);
  expect(state()).toBe('saved');
});

test('a flush waits for the send before it', async () => {
  const { save, sent, timers, state } = setUp();
  save.queue({ name: 'A' }, 0);
  void save.flush();
  save.queue({ name: 'B' }, 600);
  const ended = save.flush().then(() => timers.now());
  await timers.pass(99);
  expect(sent).toHaveLength(1);
  await timers.pass(1);
  expect([sent[1], state()]).toEqual([{ at: 100, patch: { name: 'B' } }, 'saving']);
  const before = timers.now();
  await timers.pass(500);
  expect((await ended) - before).toBe(100);
});

test('a failed patch leaves again under the newer edits', async () => {
  const { save, sent, timers, state } = setUp([1]);
  save.queue({ name: 'A', ticks: 'x' }, 0);
  await timers.pass(100);
  expect(state()).toBe('error');
  save.queue({ name: 'B' }, 600);
  await timers.pass(1000);
  expect(sent.map(({ patch }) => patch)).toEqual([
    { name: 'A', ticks: 'x' },
    { name: 'B', ticks: 'x' },
  ]);
});

test('a failed value never overtakes the newer one that stood in line', async () => {
  const { save, sent, timers, state } = setUp([1]);
  save.queue({ name: 'A', ticks: 'x' }, 0);
  await timers.pass(50);
  save.queue({ name: 'B' }, 600);
  void save.flush();
  await timers.pass(1000);
  void save.flush();
  await timers.pass(1000);
  expect(sent.map(({ patch }) => patch)).toEqual([
    { name: 'A', ticks: 'x' },
    { name: 'B', ticks: 'x' },
  ]);
  expect(state()).toBe('saved');
});

test('a held patch waits for the next flush after the hold', async () => {
  const { save, sent, timers, state, hold } = setUp();
  hold(true);
  save.queue({ name: 'A' }, 10);
  await timers.pass(1000);
  expect([sent, state()]).toEqual([[], 'idle']);
  hold(false);
  await timers.pass(1000);
  expect(sent).toEqual([]);
  void save.flush();
  await timers.pass(1000);
  expect(sent).toEqual([{ at: 2000, patch: { name: 'A' } }]);
});
