/*
 * Checks which pages stay available offline: those opened last and those marked by the person. The
 * first two tests use a real database with simulated streams or direct inserts, and count
 * subscriptions, evictions and marks. The last one goes through the document store and the page
 * bodies, to show that clearing the device also removes the stream subscriptions.
 */
import { createTestStore, fillSynced } from '@velmora/test-kit/local-store';
import { afterAll, afterEach, expect, test } from 'vitest';
import { createKeptOfflinePages, type KeptOfflinePagesParts } from './kept-offline-pages';
import { KeptMarkLimitReached } from './kept-pages-of';
import { createLocalDocumentStore } from './local-document-store';
import { openPageBodies } from './page-bodies';

const store = createTestStore();
afterEach(() => store.clear());
afterAll(() => store.clearAndClose());

async function openKept() {
  const rows = await store.openLocal();
  const handles = new Map<string, number>();
  const evicted = new Set<string>();
  // Holds the number of open subscriptions for each page, over all its streams, so 0 means that
  // every one was ended.
  const count = (id: string, more: number) => void handles.set(id, (handles.get(id) ?? 0) + more);
  const syncStream = (_name: string, { page_id: id }: { page_id: string }) => ({
    subscribe: async () => (count(id, 1), { unsubscribe: () => count(id, -1) }),
    unsubscribeAll: async () => void evicted.add(id),
  });
  let seconds = 0;
  const kept = createKeptOfflinePages({
    rows,
    streams: { syncStream } as unknown as KeptOfflinePagesParts['streams'],
    // Each call is one second later than the one before, so the order of opening is never a tie.
    now: () => new Date(++seconds * 1000),
    connectedAt: () => null,
    isCleared: () => false,
  });
  return { rows, kept, handles, evicted };
}

test('the twenty most recently opened pages and the marked ones are subscribed once each, and a stop deletes none', async () => {
  const { rows, kept, handles, evicted } = await openKept();
  await kept.setMarked('marked', true);
  for (const id of ['marked', 'oldest', 'again']) await kept.opened(id);
  for (let page = 0; page < 19; page++) await kept.opened(`page${page}`);
  // By now 22 different pages were opened. The latest twenty are "again" and page0 to page18, so
  // "marked" and "oldest" are no longer recent, and only the mark still holds "marked".
  await kept.opened('again');

  expect([...evicted]).toEqual(['oldest']);
  // A page is held through two streams. The count stays 2 for "again", although it was opened
  // twice.
  expect(['marked', 'oldest', 'again'].map((id) => handles.get(id))).toEqual([2, 0, 2]);
  expect(await rows.getAll('SELECT id FROM recent_pages')).toHaveLength(20);

  // Without its mark, this page has no reason left to stay and is evicted. The stop afterwards
  // only ends subscriptions.
  await kept.setMarked('marked', false);
  kept.stop();
  expect([...evicted]).toEqual(['oldest', 'marked']);
  expect(new Set(handles.values())).toEqual(new Set([0]));
});

test('a device can have 200 marks, not counting those of deleted pages', async () => {
  const { rows, kept } = await openKept();
  const ids = Array.from({ length: 199 }, (_, page) => `page${page}`);
  await fillSynced(
    rows,
    'document_pages',
    [...ids, 'last'].map((id) => ({ id })),
  );
  // With 199 marks on existing pages and one on a page that is gone, "last" is the 200th that
  // counts. Marking it again must not count twice.
  await rows.executeBatch(
    'INSERT INTO kept_offline_marks (id, page_id) VALUES (?, ?)',
    [...ids, 'gone'].map((id) => [id, id]),
  );

  await kept.setMarked('last', true);
  await kept.setMarked('last', true);
  await expect(kept.setMarked('too many', true)).rejects.toBeInstanceOf(KeptMarkLimitReached);
  expect([await kept.isMarked('last'), await kept.isMarked('too many')]).toEqual([true, false]);
});

test('clearing the device deletes the marks, the opened pages and their streams, and a late open stores nothing', async () => {
  const documents = createLocalDocumentStore({ workspaceStore: store });
  await documents.open('lin');
  const bodies = openPageBodies(
    documents,
    () => false,
    () => Promise.reject(new Error('offline')),
  );
  await bodies.marks.setMarked('plan', true);
  await bodies.marks.opened('plan');

  // PowerSync lists its stream subscriptions in this table. A page that is both marked and opened
  // still has only two.
  const streams = () =>
    documents.database().getAll("SELECT id FROM ps_stream_subscriptions WHERE local_params LIKE '%page_id%'");
  expect(await streams()).toHaveLength(2);

  await store.clear();
  await bodies.marks.opened('late');
  bodies.stop();
  const rows = await store.openLocal();
  expect(await rows.getAll('SELECT id FROM recent_pages UNION SELECT id FROM kept_offline_marks')).toEqual(
    [],
  );
  // The streams are kept for a year, and would otherwise be requested under the next person's name.
  await documents.open('chen');
  expect(await streams()).toEqual([]);
});
