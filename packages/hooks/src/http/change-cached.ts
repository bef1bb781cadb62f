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

/**
 * Updates the cached response at once, and again after a running read, whose response may be older. Unlike
 * `changeCached`, it causes no other read, so `change` must have the same result when it is applied twice.
 */
export async function changeCachedTwice<Answer>(
  cache: QueryClient,
  queryKey: QueryKey,
  change: (held: Answer) => Answer,
): Promise<void> {
  const write = () => cache.setQueryData<Answer>(queryKey, (held) => held && change(held));
  const query = cache.getQueryCache().find<Answer>({ queryKey, exact: true });
  const isBeingRead = query?.state.fetchStatus === 'fetching';
  write();
  if (!isBeingRead) return;
  await query?.promise?.catch(() => {});
  write();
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
