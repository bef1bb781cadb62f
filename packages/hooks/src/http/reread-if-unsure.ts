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
