import type { LocalFolderAnswer, LocalFolderReason } from '@velmora/core/platform/local-folder-answer';
import { systemTimers } from '@velmora/core/time/timers';
import { useEffect, useReducer } from 'react';

export const ENVIRONMENT_WAKE_READ_SECONDS = 3;

/**
 * A number that increases a moment after each response which says that the sandbox is still starting, or that the site
 * was not reached. With a fixed interval, a slow response would always be replaced by the next request and never be
 * used.
 */
export function useReadAgainUntilThere(
  answer: LocalFolderAnswer<unknown> | null,
  waitsForStart = true,
): number {
  const [count, increment] = useReducer((before: number) => before + 1, 0);
  useEffect(() => {
    const passing: LocalFolderReason[] = [
      'needs_connection',
      ...(waitsForStart ? ['environment_starting' as const] : []),
    ];
    if (!answer || answer.ok || !passing.includes(answer.reason)) return undefined;
    return systemTimers.after(ENVIRONMENT_WAKE_READ_SECONDS * 1000, increment);
  }, [answer, waitsForStart]);
  return count;
}
