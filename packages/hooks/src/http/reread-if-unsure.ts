import { notifyManager, useQueryClient, type QueryClient, type QueryKey } from '@tanstack/react-query';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { useCallback, useSyncExternalStore } from 'react';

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
 * The error of a change, such as a mutation. Without a response, the change may have been made, but the person is only told
 * so until the data under `queryKey` was read again: then the screen shows what the site has.
 */
export function useErrorUntilRead<Failure>(
  { error, submittedAt }: { error: Failure; submittedAt: number },
  queryKey: QueryKey,
): Failure | null {
  const cache = useQueryClient();
  const readAt = useSyncExternalStore(
    // The cache may tell of a read while another component renders. `batchCalls` waits until it has.
    useCallback((onChange) => cache.getQueryCache().subscribe(notifyManager.batchCalls(onChange)), [cache]),
    () => cache.getQueryState(queryKey)?.dataUpdatedAt ?? 0,
  );
  return mayHaveBeenDone(error) && readAt > submittedAt ? null : error;
}
