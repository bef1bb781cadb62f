/*
 * Runs the row body cache against a real local test store with a clock that the tests set by hand.
 * The tests cover the round trip of a copy and its later updates, the loss of copies when the
 * store changes hands or is cleared during a write, and the limit on the number of copies.
 */
import { UNKNOWN_BODIES_MARK, type RowBodyCopy } from '@velmora/core/custom-data/row-body-copy';
import { createTestStore } from '@velmora/test-kit/local-store';
import { afterAll, afterEach, beforeEach, expect, test } from 'vitest';
import { rowBodyCacheOver } from './row-body-cache-over';

const store = createTestStore();
let now = 0;
const cache = rowBodyCacheOver(store, () => now);
beforeEach(() => {
  now = Date.UTC(2026, 6, 15);
});
afterEach(() => store.clear());
afterAll(() => store.clearAndClose());

const copy = (more: Partial<RowBodyCopy> = {}): RowBodyCopy => ({
  tableId: 'orders',
  updates: ['AAA', 'BB'],
  lastId: 7,
  extra: [],
  content: { type: 'doc' },
  mark: { known: true, bodiesChangedAt: '2026-07-15 10:00:00' },
  ...more,
});

test('a copy is returned as it was written, with later updates, and only to the same person', async () => {
  // There is no copy yet, so this update must not create one.
  await cache.append('lin', 'row', 'lost');
  expect(await cache.read('lin', 'row')).toBeNull();

  await cache.write('lin', 'row', copy({ extra: ['C', 'D', 'E'] }));
  await cache.append('lin', 'row', 'F');
  expect(await cache.read('lin', 'row')).toEqual(copy({ extra: ['C', 'D', 'E', 'F'] }));

  const bare = copy({ updates: [], lastId: null, content: null, mark: UNKNOWN_BODIES_MARK });
  await cache.write('lin', 'row', bare);
  expect(await cache.read('lin', 'row')).toEqual(bare);
  await cache.forget('lin', 'row');
  expect(await cache.read('lin', 'row')).toBeNull();

  // Reading as another person opens the store for that person, after which the first person's copy
  // is gone as well.
  await cache.write('lin', 'row', bare);
  expect(await cache.read('chen', 'row')).toBeNull();
  expect(await cache.read('lin', 'row')).toBeNull();
});

test('a copy that is waiting to be written is not written after the store was cleared', async () => {
  await store.openFor('lin');
  const database = await store.openLocal();
  let person: string | null = 'lin';
  const overtaken = rowBodyCacheOver({
    ...store,
    openedFor: () => person,
    openLocal: async () =>
      ({
        // The person is still signed in when the cache opens the store, and gone once the
        // transaction is requested. Only the check inside the transaction can therefore stop this
        // write.
        writeTransaction(write: Parameters<typeof database.writeTransaction>[0]) {
          person = null;
          return database.writeTransaction(write);
        },
      }) as typeof database,
  });
  await overtaken.write('lin', 'row', copy());
  expect(await cache.read('lin', 'row')).toBeNull();
});

test('the latest hundred copies are kept, and writing one of them again deletes none', async () => {
  for (let row = 0; row < 100; row++) {
    // Each copy gets its own time, so that row-0 is clearly the oldest.
    now += 1000;
    await cache.write('lin', `row-${row}`, copy({ extra: ['x'] }));
  }
  await cache.write('lin', 'row-50', copy());
  expect(await cache.read('lin', 'row-0')).not.toBeNull();

  // This is the 101st copy, so exactly one has to go: row-0, together with its extra update.
  now += 1000;
  await cache.write('lin', 'one-more', copy());
  expect(await cache.read('lin', 'row-0')).toBeNull();
  expect(await cache.read('lin', 'row-1')).not.toBeNull();
  const database = await store.openLocal();
  expect(await database.getAll("SELECT id FROM row_body_extras WHERE row_id = 'row-0'")).toEqual([]);
});
