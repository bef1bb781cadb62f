/*
 * Checks two rules for Setup Runs: when the sandbox is read again, and how a run is put into
 * words. Both tables build their runs with runWith from one fixed start, so the limits and texts
 * do not depend on the real time.
 */
import { expect, test } from 'vitest';

import { setupRunReadAgainMs } from './conversation-sandbox';
import { type SetupRun, shownSetupRun } from './setup-run';

const START = Date.UTC(2026, 6, 15, 8);
const after = (seconds: number) => new Date(START + seconds * 1000).toISOString();

function runWith(fields: Partial<SetupRun>): SetupRun {
  // Spread before the given fields, so that a row names only what differs from a run in progress.
  const nothing = { reason: null, exitCode: null, output: null, endedAt: null, conversation: null };
  return { state: 'running', label: '狀態', startedAt: after(0), ...nothing, ...fields };
}

// The limit is 630 seconds after the start, so 629 still reads again and 631 stops. The device's
// time is START in every row, so with a null readAt the elapsed time is 0.
test.each([
  ['a run within its time', runWith({}), after(629), false, 5000],
  ["a run past its time on the site's clock", runWith({}), after(631), false, false],
  ["a run within its time on the device's clock", runWith({}), null, false, 5000],
  ['a run without a start', runWith({ startedAt: null }), after(9999), false, 5000],
  ['an ended run', runWith({ state: 'failed' }), after(1), false, false],
  ['no run', null, after(1), false, false],
  ['no run while a Subtask prepares to run', null, after(1), true, 5000],
])('when the sandbox is read again for %s', (_, setupRun, readAt, readying, ms) => {
  expect(setupRunReadAgainMs({ state: null, words: null, setupRun, readAt }, readying, START)).toBe(ms);
});

// START is 08:00 UTC and is expected as 04:00, so these texts need a display time zone four hours
// behind UTC. Exit code 0 is not mentioned, and empty output gets a placeholder while null stays
// null.
test.each([
  [{ state: 'failed', exitCode: 2, output: 'no' }, '狀態 · 結束代碼 2 · 2026/07/15 04:00:00', 'no'],
  [{ state: 'done', exitCode: 0, output: '' }, '狀態 · 2026/07/15 04:00:00', '（沒有輸出）'],
  [{ state: 'not_run', reason: '點數不足', startedAt: null }, '狀態 · 點數不足', null],
])('how a Setup Run with %j is shown', (fields, status, output) => {
  expect(shownSetupRun(runWith(fields))).toEqual({ status, output, conversation: null });
});
