/*
 * Checks the rules that turn synced rows into what the task panel and the status lines show:
 * grouping, status lines, durations and the opening of outputs. The rows are partial objects cast
 * to their types, and times are passed in as offsets from `NOON`, so no result depends on the real
 * clock.
 */
import { expect, test } from 'vitest';
import { subtaskGroupsByEnd, type SubtaskGroup, subtasksByGoal } from './subtask-groups';
import { formatSubtaskTime, subtaskTimeOf } from './subtask-time';
import { assetOutputOf, readingOutputOf, taskOutputKindWord, taskOutputOpening } from './task-outputs';
import type { Subtask, SubtaskState, TaskGoal, TaskOutput, TaskWake } from './task-rows';
import { workStatusOf, workStatusSecondsOf } from './work-status';

const NOON = '2026-07-15T04:00:00Z';
/**
 * The title equals the id, so expected words can be read off the id. Fields that are left out are
 * undefined at run time, despite the cast.
 */
const subtask = (id: string, state: SubtaskState | null, more: Partial<Subtask> = {}) =>
  ({ id, state, title: id, carrier_name: '助理', goal_id: null, position: 0, ...more }) as Subtask;
/**
 * `environment_name` must be null here, because `subtaskWaitReasonWords` compares with null
 * strictly and would put "undefined" into the sentence.
 */
const wake = (fields: Partial<TaskWake>) => ({ environment_name: null, ...fields }) as TaskWake;

test('Subtasks are grouped by goal in the order of their position, those without a goal come last, and ended ones are separate', () => {
  // "idle" gets no Subtask and so no group. The Subtask "stray" names a goal that is not in this
  // list, and lands in the group without a goal.
  const goals = ['idle', 'first', 'second'].map((id) => ({ id }) as TaskGoal);
  const groups = subtasksByGoal(goals, [
    subtask('stray', 'todo', { goal_id: 'gone' }),
    subtask('c', null, { goal_id: 'second', position: 2 }),
    subtask('b', 'failed', { goal_id: 'second', position: 1 }),
    subtask('a', 'done', { goal_id: 'first' }),
  ]);
  // The first entry is the goal's id, which is undefined for the group without a goal.
  const ids = (list: SubtaskGroup[]) =>
    list.map(({ goal, subtasks }) => [goal?.id, ...subtasks.map(({ id }) => id)]);
  const { unfinished, ended } = subtaskGroupsByEnd(groups);

  expect(ids(groups)).toEqual([
    ['first', 'a'],
    ['second', 'b', 'c'],
    [undefined, 'stray'],
  ]);
  // A Subtask whose state is null counts as unfinished, so the goal "second" appears in both
  // lists.
  expect(ids(unfinished)).toEqual([
    ['second', 'c'],
    [undefined, 'stray'],
  ]);
  expect(ids(ended)).toEqual([
    ['first', 'a'],
    ['second', 'b'],
  ]);
});

test.each<[Partial<TaskWake>, SubtaskState[], string]>([
  [{}, ['done'], ''],
  [{ task_awake_since: NOON, task_wake_at: NOON }, [], 'planning'],
  [{}, ['awaiting_approval', 'todo', 'running'], 'running-2 more-waiting awaiting-approval'],
  [
    { task_paused_reason: 'odd', task_wake_at: NOON },
    ['todo', 'awaiting_approval'],
    'awaiting-approval paused',
  ],
  [{ task_paused_reason: 'stopped' }, ['running', 'todo'], 'running-0 paused'],
  [{ task_wake_at: NOON }, ['awaiting_approval', 'todo'], 'awaiting-approval waiting-to-start'],
  [{ task_wake_at: NOON, task_paused_reason: '' }, [], 'planning-soon'],
])('the work status for %j and Subtasks %j is "%s"', (fields, states, keys) => {
  // The ids are places in the list, so a running Subtask in third place has the key "running-2".
  const lines = workStatusOf(
    wake(fields),
    states.map((state, index) => subtask(String(index), state)),
  );
  expect(lines.map((line) => line.key).join(' ')).toBe(keys);
});

test('the work status names three running Subtasks, counts the rest, and says why work is waiting', () => {
  const running = ['a', 'b', 'c', 'd', 'e'].map((id) => subtask(id, 'running', { started_at: NOON }));
  const lines = workStatusOf(wake({ task_awake_since: NOON }), running);
  // 2900 ms are cut to 2 whole seconds. Of five running Subtasks three get lines, which leaves 2
  // for the last line.
  expect(lines.map((line) => [line.words, workStatusSecondsOf(line, Date.parse(NOON) + 2900)])).toEqual([
    ['正在規劃下一步，子任務照常進行', 2],
    ['子任務（助理）：a', 2],
    ['子任務（助理）：b', 2],
    ['子任務（助理）：c', 2],
    ['還有 2 個子任務進行中', null],
  ]);

  const busy = wake({ task_subtask_wait_reason: 'environment_busy', environment_name: '網站' });
  expect(workStatusOf(busy, [subtask('a', 'todo')])[0]?.words).toContain(
    '環境「網站」正在處理另一段對話的子任務',
  );
  // An unknown wait reason is dropped, so the line looks like one without a reason and keeps the
  // mark "moving".
  const markFor = (task_wake_wait_reason: string) =>
    workStatusOf(wake({ task_wake_at: NOON, task_wake_wait_reason }), [])[0]?.mark;
  expect([markFor('queued'), markFor('odd')]).toEqual(['waiting', 'moving']);
});

test('the time of a Subtask grows only while it runs, and is never negative', () => {
  // `worked_seconds` is 7 so that it differs from the 65 seconds passed, which shows which of the
  // two was used.
  const timeOf = (state: SubtaskState, afterMs: number) =>
    subtaskTimeOf(subtask('a', state, { started_at: NOON, worked_seconds: 7 }), Date.parse(NOON) + afterMs);

  expect([
    timeOf('running', 65_000),
    timeOf('running', -5000),
    timeOf('done', 65_000),
    timeOf('todo', 0),
  ]).toEqual([65, 0, 7, null]);
  // 3661 seconds are 1 hour, 1 minute and 1 second. From an hour on, the seconds are left out.
  expect([0, 65, 3661].map(formatSubtaskTime)).toEqual(['0 秒', '1 分 05 秒', '1 小時 01 分']);
});

// "a" opens as an asset without a link because it has a `thing_id`. "x" has a link, but its null
// kind keeps it closed.
test('each output opens in the way of its kind, and a dialog finds only outputs of its own kind', () => {
  const outputs = [
    { id: 'w', kind: 'writing' },
    { id: 'a', kind: 'app_thing', thing_type: 'asset', thing_id: '1', link: null },
    { id: 'd', kind: 'app_thing', thing_type: 'document', link: '/document/1' },
    { id: 't', kind: 'app_thing', thing_type: null, link: null },
    { id: 'x', kind: null, link: '/document/1' },
  ] as TaskOutput[];

  expect(outputs.map(taskOutputOpening)).toEqual(['read', 'asset', 'open', 'none', 'none']);
  expect(outputs.map(taskOutputKindWord)).toEqual(['文字', '資源', '文檔', '項目', null]);
  expect([readingOutputOf(outputs, 'a'), assetOutputOf(outputs, 'a')]).toEqual([null, outputs[1]]);
});
