import { useEffect, useState } from 'react';

import { isComputerOnline } from '@velmora/core/ai-agent/environments/work-folder';
import { systemTimers, type Timers } from '@velmora/core/time/timers';

export const COMPUTER_RECHECK_MS = 30_000;

/** A computer that stops reporting changes no row, so its last report is judged again now and then. */
export function useComputerOnline(reportedAt: string | null, timers: Timers = systemTimers): boolean {
  const [nowMs, setNowMs] = useState(() => timers.now());
  useEffect(() => timers.every(COMPUTER_RECHECK_MS, () => setNowMs(timers.now())), [timers]);

  return isComputerOnline(reportedAt, nowMs);
}
