import type { QueryClient } from '@tanstack/react-query';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';

/**
 * If no response to a change has arrived, nobody knows whether the site has made it. All cached data on the screen is
 * then read again, so that it shows what the site has.
 */
export async function rereadIfUnsure<Answer>(cache: QueryClient, change: Promise<Answer>): Promise<Answer> {
  try {
    return await change;
  } catch (error) {
    rereadAfter(cache, error);
    throw error;
  }
}

/** Does the same after a change that has failed with this error. Mutations of the cache call this by themselves. */
export function rereadAfter(cache: QueryClient, error: unknown): void {
  if (mayHaveBeenDone(error)) void cache.invalidateQueries();
}

/**
 * The error of a change. Without a response, the change may have been made, but the person is only told so until its data was
 * read again: then the screen shows what the site has. `readAt` is the `dataUpdatedAt` of that data.
 */
export const errorUntilRead = (
  { error, submittedAt }: { error: Error | null; submittedAt: number },
  readAt: number,
): Error | null => (mayHaveBeenDone(error) && readAt > submittedAt ? null : error);
