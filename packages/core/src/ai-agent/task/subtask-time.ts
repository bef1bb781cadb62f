import { serverTimeMs } from '../../time/time-words';
import type { Subtask } from './task-rows';

/** How many whole seconds a Subtask has worked so far, or until it paused or ended. Null if it has not started. */
export function subtaskTimeOf(subtask: Subtask, nowMs: number): number | null {
  if (subtask.state === 'todo' || !subtask.started_at) return null;
  return subtask.state === 'running'
    ? secondsSince(subtask.started_at, nowMs)
    : Math.floor(subtask.worked_seconds);
}

/** Never below 0, because this computer's clock may be behind the site's. */
export function secondsSince(time: string, nowMs: number): number | null {
  const sinceMs = serverTimeMs(time);
  return sinceMs === null ? null : Math.max(0, Math.floor((nowMs - sinceMs) / 1000));
}

export function formatSubtaskTime(seconds: number): string {
  if (seconds < 60) return `${seconds} 秒`;
  const minutes = Math.floor(seconds / 60);
  if (minutes < 60) return `${minutes} 分 ${twoDigits(seconds % 60)} 秒`;
  return `${Math.floor(minutes / 60)} 小時 ${twoDigits(minutes % 60)} 分`;
}

const twoDigits = (count: number) => String(count).padStart(2, '0');
