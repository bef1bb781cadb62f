import type { QueryClient, QueryKey } from '@tanstack/react-query';

/**
 * Puts what a write changed into the cached answer. A read that is under way may have begun before the write, so it
 * starts again. Nothing happens while nothing is cached.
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
