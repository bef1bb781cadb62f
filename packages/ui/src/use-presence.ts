import { systemTimers } from '@velmora/core/time/timers';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useState } from 'react';

/** Keeps an element mounted while it fades out: for `leaveMs` after `open` has become false. */
export function usePresence(open: boolean, leaveMs: number, afterLeave?: () => void): boolean {
  const [present, setPresent] = useState(open);
  const latestAfterLeave = useLatest(afterLeave);
  if (open && !present) setPresent(true);

  useEffect(() => {
    if (open || !present) return;
    return systemTimers.after(leaveMs, () => {
      setPresent(false);
      latestAfterLeave.read()?.();
    });
  }, [open, present, leaveMs, latestAfterLeave]);

  return open || present;
}
