/*
 * Takes one lazy cache through its whole life: failed loads, a load that succeeds and is then
 * reused, and a stop while calls are still waiting. The counter of loads and the lists of written
 * rows and heard marks show what got through to the loaded cache.
 */
import { UNKNOWN_BODIES_MARK, type BodiesMark } from '@velmora/core/custom-data/row-body-copy';
import { afterEach, expect, test, vi } from 'vitest';
import type { RowBodyCache } from '../custom-table/row-body-cache';
import { createLazyRowBodyCache } from './lazy-row-body-cache';

afterEach(() => vi.restoreAllMocks());

test('a failed load is tried again, and after a stop nothing is returned or stored', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const written: string[] = [];
  const known: BodiesMark = { known: true, bodiesChangedAt: 'now' };
  let loads = 0;
  const { cache, stop } = createLazyRowBodyCache(async () => {
    // Load 1 fails for the read and load 2 for the first mark. Load 3 succeeds and is kept, so the
    // count is still 3 at the end.
    if (++loads <= 2) throw new Error('no storage');
    return {
      read: async () => ({ tableId: 'held' }),
      write: async (_person: string, row: string) => void written.push(row),
      mark: async () => known,
      watchMark(_person: string, _table: string, listener: (mark: BodiesMark) => void) {
        listener(known);
        return () => {};
      },
    } as unknown as RowBodyCache;
  });

  await expect(cache.read('lin', 'row')).rejects.toThrow('no storage');
  expect(await cache.mark('lin', 'table')).toBe(UNKNOWN_BODIES_MARK);
  expect(warn).toHaveBeenCalledTimes(1);
  expect(await cache.mark('lin', 'table')).toBe(known);
  expect(await cache.read('lin', 'row')).toEqual({ tableId: 'held' });

  // Not awaited, so that the stop comes while the write and the watch still wait for the code.
  const late = cache.write('lin', 'row', {} as never);
  const heard: BodiesMark[] = [];
  cache.watchMark('lin', 'table', (mark) => heard.push(mark));
  stop();
  await late;
  expect([await cache.read('lin', 'row'), written, heard, loads]).toEqual([null, [], [], 3]);
});
