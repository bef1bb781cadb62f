import { useEffect, useRef } from 'react';
import { whenIdle } from '@velmora/core/web/when-idle';

export type Schedule = (task: () => void) => void;

/** Schedules some work once during the life of its component. It is not cancelled when the component is removed. */
export function useScheduledOnce(
  work: (() => void | Promise<void>) | undefined,
  schedule: Schedule = whenIdle,
): void {
  const isScheduled = useRef(false);
  useEffect(() => {
    if (!work || isScheduled.current) return;
    isScheduled.current = true;
    schedule(() => void work());
  }, [work, schedule]);
}
