import { QueryClient } from '@tanstack/react-query';
import { expect, it } from 'vitest';
import { replaceCached } from './change-cached';

it('keeps the response to a write when a read that began before it ends later', async () => {
  const cache = new QueryClient();
  const queryKey = ['settings'];
  let answerRead = (_settings: string) => {};
  const queryFn = () => new Promise<string>((resolve) => (answerRead = resolve));
  const reading = cache.fetchQuery({ queryKey, queryFn }).catch(() => {});
  await replaceCached(cache, queryKey, 'saved');
  answerRead('from before the save');
  await reading;
  expect(cache.getQueryData(queryKey)).toBe('saved');
});
