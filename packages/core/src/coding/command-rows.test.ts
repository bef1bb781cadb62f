/*
 * Checks how records of commands and the list of running commands merge into rows, and the words
 * shown for them. The fixtures share one command text and one start time, so a test varies only
 * what it is about: ids, the `current` flag, the exit code or the elapsed time.
 */
import { expect, test } from 'vitest';
import {
  commandRecordTitle,
  commandStateWords,
  noOutputWords,
  recordWindowStateWords,
} from './command-record-words';
import type { CommandRecord } from './command-records';
import { commandRowsOf, commandRowState, namedIdsOf } from './command-rows';

const START = '2026-11-29T01:30:05Z';

/**
 * The defaults describe a running background command. With a null `commandId` the record can be
 * matched only by its command text, which is the same as in `live`.
 */
const record = (id: string, commandId: string | null): CommandRecord => ({
  id,
  kind: 'background',
  command: 'npm run dev',
  folder: '.',
  command_id: commandId,
  state: 'running',
  exit_code: null,
  output_cut: false,
  reason: null,
  started_at: START,
  ended_at: null,
});
const live = (id: string) => ({ id, command: 'npm run dev', folder: '.', startedAt: START, lastLines: [] });

test('a record has ended if an up-to-date list of running commands lacks its command, unless that is still starting', () => {
  const records = [record('starting', null), record('runs', 'a'), record('gone', 'b')];
  const rowsOf = (current: boolean) =>
    commandRowsOf(records, { commands: [live('a'), { ...live('c'), command: 'npm test' }], current }).map(
      (row) => [row.record?.id, row.live?.id, commandRowState(row)],
    );

  // `c` runs `npm test`, so the text does not match `starting` and it gets a row of its own,
  // placed first. `b` is not in the list, so `gone` has ended.
  expect(rowsOf(true)).toEqual([
    [undefined, 'c', 'running'],
    ['starting', undefined, 'running'],
    ['runs', 'a', 'running'],
    ['gone', undefined, 'ended'],
  ]);
  // A list that is not current proves nothing about a missing command, so the record keeps its own
  // state.
  expect(rowsOf(false).at(-1)).toEqual(['gone', undefined, 'running']);
  expect(namedIdsOf([record('starting', null)])).not.toBe(namedIdsOf([record('starting', 'd')]));
});

test("a running command and its record share one row, even before the record has the command's id", () => {
  const rows = commandRowsOf([record('starting', null), record('runs', 'a')], {
    commands: [live('a'), live('b')],
    current: true,
  });
  // `b` has no record with its id, so `starting` claims it by text. `a` is already taken by id.
  expect(rows.map((row) => [row.record?.id, row.live?.id])).toEqual([
    ['starting', 'b'],
    ['runs', 'a'],
  ]);
});

// A negative time counts as 0, and parts of a unit are dropped: 119 seconds are 1 minute. Only the
// window adds the exit code to a timeout.
test.each([
  ['running', null, -3, '執行中 · 已跑 0 秒', '執行中 · 已跑 0 秒'],
  ['running', null, 59.9, '執行中 · 已跑 59 秒', '執行中 · 已跑 59 秒'],
  ['running', null, 119, '執行中 · 已跑 1 分鐘', '執行中 · 已跑 1 分鐘'],
  ['ended', 0, 5, '結束代碼 0', '結束代碼 0'],
  ['ended', null, 5, '已結束', '已結束'],
  ['timed_out', 137, 5, '逾時', '逾時 · 結束代碼 137'],
] as const)('%s with exit code %s after %s seconds', (state, exitCode, seconds, inRow, inWindow) => {
  const nowMs = Date.parse(START) + seconds * 1000;
  expect(commandStateWords(state, exitCode, START, nowMs)).toBe(inRow);
  expect(recordWindowStateWords(state, exitCode, START, nowMs)).toBe(inWindow);
});

test('a running command may still write its first output', () => {
  expect((['running', 'ended'] as const).map(noOutputWords)).toEqual([
    '（執行中，還沒有輸出）',
    '（沒有輸出）',
  ]);
});

test('the title of a window is the first line of its command', () => {
  expect(['  cd src\r\nls', ' \n '].map(commandRecordTitle)).toEqual(['cd src', '指令']);
});
