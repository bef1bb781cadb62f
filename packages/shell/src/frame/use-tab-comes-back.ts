/*
 * Compares, at each focus, blur or visibility event, whether the page is in front with what the
 * previous event found, and starts the task on the change from away to in front. A return during a
 * running task is dropped, not queued.
 */
import { logError } from '@velmora/core/http/log-error';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect } from 'react';

/** Runs the task each time the person returns to the page. It never runs twice at the same time. */
export function useTabComesBack(task: () => void | Promise<void>, enabled: boolean): void {
  const latestTask = useLatest(task);
  useEffect(() => {
    if (!enabled) return;
    let isRunning = false;
    const run = async () => {
      if (isRunning) return;
      isRunning = true;
      try {
        await latestTask.read()();
      } catch (error) {
        logError('A check on the returning tab failed.', error);
      } finally {
        isRunning = false;
      }
    };

    const isInFront = () => !document.hidden && document.hasFocus();
    let wasInFront = isInFront();
    const look = () => {
      const comesBack = isInFront() && !wasInFront;
      wasInFront = isInFront();
      if (comesBack) void run();
    };
    document.addEventListener('visibilitychange', look);
    window.addEventListener('focus', look);
    // Leaving for another window can keep the page visible. Without blur, that absence would go
    // unnoticed and the next focus would not count.
    window.addEventListener('blur', look);
    return () => {
      document.removeEventListener('visibilitychange', look);
      window.removeEventListener('focus', look);
      window.removeEventListener('blur', look);
    };
  }, [enabled, latestTask]);
}
