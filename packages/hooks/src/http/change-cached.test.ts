/*
 * Checks what the cache holds if a write or an invalidation happens during a read. The reads are
 * resolved by hand, so that the outdated response arrives at a chosen moment.
 */
import { QueryClient, QueryObserver } from '@tanstack/react-query';
import { expect, it, onTestFinished } from 'vitest';
import { createWorkspaceQueryClient } from '../platform/workspace-query-client';
import { replaceCached } from './change-cached';

it('keeps the response to a write when a read that began before it ends later', async () => {
  const cache = new QueryClient();
  const queryKey = ['settings'];
  let answerRead = (_settings: string) => {};
  const queryFn = () => new Promise<string>((resolve) => (answerRead = resolve));
  // `replaceCached` cancels this read, which rejects its promise.
  const reading = cache.fetchQuery({ queryKey, queryFn }).catch(() => {});
  await replaceCached(cache, queryKey, 'saved');
  answerRead('from before the save');
  await reading;
  expect(cache.getQueryData(queryKey)).toBe('saved');
});

it('repeats even the first read of a list if something changes meanwhile', async () => {
  const cache = createWorkspaceQueryClient();
  const queryKey = ['list'];
  const reads: ((rows: string[]) => void)[] = [];
  const queryFn = () => new Promise<string[]>((resolve) => reads.push(resolve));
  // By default, an invalidation only reads again what has an active observer.
  onTestFinished(new QueryObserver(cache, { queryKey, queryFn }).subscribe(() => {}));
  const reading = cache.fetchQuery({ queryKey, queryFn });
  void cache.invalidateQueries({ queryKey });
  reads[0]!([]);
  // Without a second read, this would be the first one again, already resolved with the empty
  // list, and the added row would be missing.
  reads.at(-1)!(['added meanwhile']);
  expect(await reading).toEqual(['added meanwhile']);
  expect(cache.getQueryData(queryKey)).toEqual(['added meanwhile']);
});
