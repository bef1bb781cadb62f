/*
 * Turns the wake fields and Subtasks of a conversation into status lines and the durations beside
 * them. `workStatusOf` sorts the Subtasks by position, splits them by state and joins the lines
 * that small builders make for each part. A line carries only the source of its time, so
 * `workStatusSecondsOf` can give a new duration for each `nowMs` while the lines stay as they are.
 * `isTaskWorking` judges the same input by itself, so a new state or wait may need a change in
 * both.
 */
import { knownValueOf } from '../../value/known-value-of';
import { inPositionOrder } from './subtask-groups';
import { secondsSince, subtaskTimeOf } from './subtask-time';
import type { Subtask, SubtaskState, TaskWake } from './task-rows';

/** A line under the messages of a Task Conversation. It tells what the agent does now, or what it waits for. */
export interface WorkStatusLine {
  /**
   * Unique within one list: lines for running Subtasks contain the Subtask's id, and the other
   * keys occur at most once.
   */
  key: string;
  words: string;
  /** The icon before the words: a spinner, a clock, a warning or none. */
  mark: 'moving' | 'waiting' | 'paused' | 'none';
  /** The start time or the Subtask whose duration is shown after the words. Null if none is shown. */
  timeOf: { since: string } | { subtask: Subtask } | null;
  /** The Subtask that waits for an answer of the person. */
  askedBy?: string;
}

/** How many running Subtasks are shown in lines of their own. */
export const RUNNING_LINES = 3;

/**
 * A reason outside these two lists does no harm: an unknown pause gets general words, and an
 * unknown wait is left out.
 */
export const TASK_PAUSE_REASONS = ['stopped', 'out_of_points', 'wake_limit', 'failures'] as const;
export const TASK_WAKE_WAIT_REASONS = ['queued', 'computer_offline'] as const;

const PAUSE_WORDS: Record<(typeof TASK_PAUSE_REASONS)[number], string> = {
  stopped: '工作已停止，再傳一則訊息就會繼續',
  out_of_points: '點數不足，工作已暫停；補充點數後再傳一則訊息就會繼續',
  wake_limit: '已經連續工作很久，先暫停一下；再傳一則訊息就會繼續',
  failures: '連續發生錯誤，工作已暫停；再傳一則訊息就會繼續',
};

const WAKE_WAIT_WORDS: Record<(typeof TASK_WAKE_WAIT_REASONS)[number], string> = {
  queued: '前面還有其他工作，輪到就開始',
  computer_offline: '電腦目前離線，連上之後就開始',
};

export function workStatusOf(wake: TaskWake | null, subtasks: readonly Subtask[]): WorkStatusLine[] {
  if (!wake) return [];
  const ordered = inPositionOrder(subtasks);
  const inState = (state: SubtaskState) => ordered.filter((subtask) => subtask.state === state);
  const [running, asking, todo] = [inState('running'), inState('awaiting_approval'), inState('todo')];

  const working = workingLines(wake, running);
  const approval = approvalLines(asking);
  if (wake.task_paused_reason) return [...working, ...approval, pausedLine(wake.task_paused_reason)];
  // `working` is empty only if the agent is in no turn and no Subtask runs, which is what
  // `upcomingLines` relies on.
  if (working.length === 0) return [...approval, ...upcomingLines(wake, todo)];
  if (todo.length === 0) return [...working, ...approval];

  // `working` may hold just the planning line. Then the count is 0, and only a busy environment
  // adds a reason.
  const waiting = joined(
    `還有 ${todo.length} 個子任務等待開始`,
    waitReasonWhileWorkRuns(wake, running.length),
  );
  return [...working, line('more-waiting', waiting, 'waiting'), ...approval];
}

/**
 * Whether there is work to stop. While the task is paused, only what is still running counts, because nothing else
 * starts.
 */
export function isTaskWorking(wake: TaskWake | null, subtasks: readonly Subtask[]): boolean {
  if (!wake) return false;
  const has = (state: SubtaskState) => subtasks.some((subtask) => subtask.state === state);
  if (wake.task_awake_since || has('running')) return true;
  // A Subtask with the state null matches none of these checks, so it alone never makes the task
  // count as working.
  return !wake.task_paused_reason && (Boolean(wake.task_wake_at) || has('todo') || has('awaiting_approval'));
}

/**
 * Also null when the start time cannot be read or the Subtask has none.
 */
export function workStatusSecondsOf({ timeOf }: WorkStatusLine, nowMs: number): number | null {
  if (!timeOf) return null;
  return 'since' in timeOf ? secondsSince(timeOf.since, nowMs) : subtaskTimeOf(timeOf.subtask, nowMs);
}

/**
 * Null for every other reason, so that callers can use their own words or none.
 */
export function subtaskWaitReasonWords(reason: string | null, environmentName: string | null): string | null {
  if (reason !== 'environment_busy') return null;
  const environment = environmentName === null ? '環境' : `環境「${environmentName}」`;
  return `${environment}正在處理另一段對話的子任務，空出來之後就開始`;
}

/**
 * The named reason wins. The general one promises a start after the earlier work, so it needs a
 * running Subtask.
 */
function waitReasonWhileWorkRuns(wake: TaskWake, runningCount: number): string | null {
  const named = subtaskWaitReasonWords(wake.task_subtask_wait_reason, wake.environment_name);
  return named ?? (runningCount > 0 ? '前面的做完就接著開始' : null);
}

function workingLines({ task_awake_since: since }: TaskWake, running: Subtask[]): WorkStatusLine[] {
  // `running` is already in position order, so the first ones get the lines.
  const lines = running.slice(0, RUNNING_LINES).map(runningLine);
  if (since) {
    const words = running.length > 0 ? '正在規劃下一步，子任務照常進行' : '正在規劃下一步';
    // Added after the cut, so the planning line comes first without using up one of the
    // `RUNNING_LINES`.
    lines.unshift(line('planning', words, 'moving', { since }));
  }
  // Zero or negative when all running Subtasks have lines of their own, and then nothing is added.
  const rest = running.length - RUNNING_LINES;
  if (rest > 0) lines.push(line('more-running', `還有 ${rest} 個子任務進行中`, 'none'));
  return lines;
}

function runningLine(subtask: Subtask): WorkStatusLine {
  const named = `子任務（${subtask.carrier_name}）：${subtask.title}`;
  // Preparing the environment changes only the words. The duration still counts from `started_at`.
  const words = joined(named, subtask.readying_since ? '正在準備環境' : null);
  return line(`running-${subtask.id}`, words, 'moving', { subtask });
}

/**
 * Several requests share one line, but `askedBy` names only the first by position.
 */
function approvalLines(asking: Subtask[]): WorkStatusLine[] {
  const [first] = asking;
  if (!first) return [];
  const words = asking.length === 1 ? `等待批准：${first.title}` : `${asking.length} 個子任務等待批准`;
  return [{ ...line('awaiting-approval', words, 'waiting'), askedBy: first.id }];
}

function pausedLine(reason: string): WorkStatusLine {
  const known = knownValueOf(reason, TASK_PAUSE_REASONS);
  return line('paused', known ? PAUSE_WORDS[known] : '工作已暫停，再傳一則訊息就會繼續', 'paused');
}

/** What comes next. Only shown while nothing is running. */
function upcomingLines(wake: TaskWake, todo: Subtask[]): WorkStatusLine[] {
  const [first] = todo;
  if (first) {
    // The first is named, so the count leaves it out: three waiting Subtasks give "（還有 2 個）".
    const more = todo.length > 1 ? `（還有 ${todo.length - 1} 個）` : '';
    const why = subtaskWaitReasonWords(wake.task_subtask_wait_reason, wake.environment_name);
    return [line('waiting-to-start', joined(`等待開始：${first.title}${more}`, why), 'waiting')];
  }
  if (!wake.task_wake_at) return [];
  const reason = knownValueOf(wake.task_wake_wait_reason, TASK_WAKE_WAIT_REASONS);
  const words = joined('即將規劃下一步', reason && WAKE_WAIT_WORDS[reason]);
  // Only a known reason means a real wait. Without one the turn is about to begin, so the mark is
  // the spinner.
  return [line('planning-soon', words, reason ? 'waiting' : 'moving')];
}

function line(
  key: string,
  words: string,
  mark: WorkStatusLine['mark'],
  timeOf: WorkStatusLine['timeOf'] = null,
): WorkStatusLine {
  return { key, words, mark, timeOf };
}

const joined = (words: string, more: string | null) => (more ? `${words}，${more}` : words);
