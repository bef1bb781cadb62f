import { formatSubtaskTime } from '../../ai-agent/task/subtask-time';
import { serverTimeMs } from '../../time/time-words';

interface Worked {
  started_at: string | null;
  finished_at: string | null;
}

/** How long a run or a pass took, or has taken by `nowMs`. Empty where that cannot be told. */
export function workedTimeText({ started_at: start, finished_at: end }: Worked, nowMs: number): string {
  const startMs = serverTimeMs(start);
  if (startMs === null) return '';
  // The clock of this computer may be behind that of the site.
  const ms = Math.max(0, (serverTimeMs(end) ?? nowMs) - startMs);
  if (end === null) return formatSubtaskTime(Math.floor(ms / 1000));
  if (ms < 1000) return `${ms} 毫秒`;
  return ms < 60_000 ? `${Math.floor(ms / 100) / 10} 秒` : formatSubtaskTime(Math.floor(ms / 1000));
}
