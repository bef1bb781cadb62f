import type { QueryClient, QueryKey } from '@tanstack/react-query';

/**
 * Updates the cached response after a write, if there is one. If a read is running, it may have begun before the write,
 * so it starts again.
 */
export function changeCached<Answer>(
  cache: QueryClient,
  queryKey: QueryKey,
  change: (held: Answer) => Answer,
): void {
  const isBeingRead = cache.isFetching({ queryKey, exact: true }) > 0;
  cache.setQueryData<Answer>(queryKey, (held) => held && change(held));
  if (isBeingRead) void cache.invalidateQueries({ queryKey, exact: true });
}

/** Replaces the cached response with the one to a write. A read that is still running would restore the old one. */
export async function replaceCached<Answer>(
  cache: QueryClient,
  queryKey: QueryKey,
  answer: Answer,
): Promise<void> {
  await cache.cancelQueries({ queryKey });
  cache.setQueryData(queryKey, answer);
}
