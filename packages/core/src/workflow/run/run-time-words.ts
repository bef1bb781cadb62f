import { formatSubtaskTime } from '../../ai-agent/task/subtask-time';
import { serverTimeMs } from '../../time/time-words';

/** A run, or a pass of a node. */
export interface TimedWork {
  status: string;
  started_at: string | null;
  finished_at: string | null;
}

const STILL_WORKS: readonly string[] = ['running', 'waiting'];

/** How long it took, or has been running at `nowMs`. Empty if unknown. */
export function workedTimeText(
  { status, started_at: start, finished_at: end }: TimedWork,
  nowMs: number,
): string {
  const [startMs, endMs] = [serverTimeMs(start), serverTimeMs(end)];
  if (startMs === null) return '';
  // Never negative, because this computer's clock may be behind the site's.
  if (endMs === null)
    return STILL_WORKS.includes(status)
      ? formatSubtaskTime(Math.max(0, Math.floor((nowMs - startMs) / 1000)))
      : '';
  const ms = Math.max(0, endMs - startMs);
  if (ms < 1000) return `${ms} 毫秒`;
  return ms < 60_000 ? `${Math.floor(ms / 100) / 10} 秒` : formatSubtaskTime(Math.floor(ms / 1000));
}
