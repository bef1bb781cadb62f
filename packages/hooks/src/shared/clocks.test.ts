/*
 * Drives the second clock and the copy marks with timers moved by hand, so nothing waits for real
 * time. Both take these timers as an argument, and `pass` moves their time on and runs what falls
 * due.
 */
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createCopyMarks } from './use-copy';
import { createSecondClock } from './second-clock';

test('a clock that shows seconds ticks once a second while it runs, even if it was started twice', async () => {
  const timers = createHandTimers(0);
  const clock = createSecondClock(timers);
  const ticks: number[] = [];
  clock.store.subscribe(({ nowMs }) => ticks.push(nowMs));
  await timers.pass(5000);
  clock.start();
  // Returns early because a timer already runs; otherwise each tick would come twice.
  clock.start();
  await timers.pass(2000);
  clock.stop();
  await timers.pass(5000);
  // `start` itself ticks at 5000, before the first full second.
  expect(ticks).toEqual([5000, 6000, 7000]);
});

test('only the button that was pressed last says that the text was copied, for its full time', async () => {
  const timers = createHandTimers();
  let isAllowed = true;
  const marks = createCopyMarks({ writeText: async () => isAllowed }, 1500, timers);
  await marks.copy('a', 'link');
  await timers.pass(1000);
  await marks.copy('b', 'id');
  await timers.pass(1400);
  // The second copy stopped the first timer, which would otherwise have cleared the mark 500 ms
  // after it.
  expect([marks.justCopied('link'), marks.justCopied('id')]).toEqual([false, true]);
  await timers.pass(100);
  expect(marks.justCopied('id')).toBe(false);
  // `dispose` comes while this copy is still waiting, so it answers true but sets no mark.
  const late = marks.copy('c', 'late');
  marks.dispose();
  expect([await late, marks.justCopied('late')]).toEqual([true, false]);
  isAllowed = false;
  expect(await marks.copy('c')).toBe(false);
  expect(marks.justCopied()).toBe(false);
});
