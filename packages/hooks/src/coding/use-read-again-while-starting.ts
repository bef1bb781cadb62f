import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import { systemTimers } from '@velmora/core/time/timers';
import { useEffect, useReducer } from 'react';

export const ENVIRONMENT_WAKE_READ_SECONDS = 3;

/**
 * A number that increases a moment after each response which says that the sandbox is still starting. With a fixed
 * interval, a slow response would always be replaced by the next request and never be used.
 */
export function useReadAgainWhileStarting(answer: LocalFolderAnswer<unknown> | null): number {
  const [count, increment] = useReducer((before: number) => before + 1, 0);
  useEffect(() => {
    if (!answer || answer.ok || answer.reason !== 'environment_starting') return undefined;
    return systemTimers.after(ENVIRONMENT_WAKE_READ_SECONDS * 1000, increment);
  }, [answer]);
  return count;
}
