/*
 * Checks what the document store reads from a local database that these tests do not connect:
 * `fillSynced` puts rows into the synced tables, and the sidebar watch must report them. The tests
 * share one store, which is cleared after each of them, so each test has to open it again.
 */
import type { PageReach } from '@velmora/core/document/page-reach';
import { createTestStore, fillSynced } from '@velmora/test-kit/local-store';
import { afterAll, afterEach, expect, test } from 'vitest';
import { createLocalDocumentStore } from './local-document-store';
import { storePageReach } from './page-reach-storage';
import type { SidebarSnapshot } from './sidebar-watch';

const store = createTestStore();
const documents = createLocalDocumentStore({ workspaceStore: store });
afterEach(() => store.clear());
afterAll(() => store.clearAndClose());

const REACH: PageReach = {
  share_roots: [],
  trees: [{ root_id: 'root', group: 'private', project_id: null }],
  projects: [],
  people: [{ id: 'lin', name: '林怡君' }],
};

test("the sidebar watch returns the sorted tree with the person's permissions, until it is stopped", async () => {
  expect(() => documents.database()).toThrow('not open for the pages yet');
  await documents.open('lin');
  const database = documents.database();
  await storePageReach(database, 'lin', REACH);
  await fillSynced(database, 'document_pages', [
    { id: 'root', position: 0, title: '專案' },
    { id: 'second', parent_id: 'root', position: 1 },
    { id: 'first', parent_id: 'root', position: 0 },
    { id: 'third', parent_id: 'root', position: 1 },
  ]);

  const snapshots: SidebarSnapshot[] = [];
  const stop = documents.watchSidebar((snapshot) => snapshots.push(snapshot));
  await expect.poll(() => snapshots).not.toEqual([]);
  // Rows with a parent sort before those without one, so `root` comes last. `second` and `third`
  // share position 1, so their ids decide.
  expect(snapshots[0]!.rows.map((row) => row.id)).toEqual(['first', 'second', 'third', 'root']);
  expect(snapshots[0]!.reach).toEqual(REACH);
  expect(snapshots[0]!.caughtUp).toBe(false);

  await fillSynced(database, 'document_pages', [
    { id: 'second', parent_id: 'root', position: 1, title: '新的標題' },
  ]);
  await expect.poll(() => snapshots.at(-1)!.rows.some(({ title }) => title === '新的標題')).toBe(true);
  expect(snapshots.at(-1)!.rows.map((row) => row.id)).toEqual(['first', 'second', 'third', 'root']);

  await fillSynced(database, 'document_page_favorites', [{ id: 'f', page_id: 'first', user_id: 'lin' }]);
  await expect.poll(() => snapshots.at(-1)!.favoritePageIds).toEqual(['first']);

  // The first answer is not JSON, and the second has a text where `people` needs a list. Both must
  // give the empty reach, not a failed read.
  for (const answer of ['no json', JSON.stringify({ ...REACH, people: 'all' })]) {
    await database.execute('UPDATE page_reach SET answer = ?', [answer]);
    await expect.poll(() => snapshots.at(-1)!.reach.people).toEqual([]);
  }

  stop();
  const heard = snapshots.length;
  // A second watch shows when the next change has been delivered. Only after that does an
  // unchanged count prove that the stopped watch stayed silent.
  const later: SidebarSnapshot[] = [];
  const stopLater = documents.watchSidebar((snapshot) => later.push(snapshot));
  await storePageReach(database, 'lin', REACH);
  await expect.poll(() => later.at(-1)?.reach).toEqual(REACH);
  stopLater();
  expect(snapshots).toHaveLength(heard);
});

test("a person's page permissions are only written again if the person or the permissions have changed", async () => {
  const database = await store.openLocal();
  // Each write inserts the row with a new random id, so an equal id means that nothing was
  // written.
  const id = async () => (await database.get<{ id: string }>('SELECT id FROM page_reach')).id;
  await storePageReach(database, 'lin', REACH);
  const first = await id();
  await storePageReach(database, 'lin', { ...REACH });
  expect(await id()).toBe(first);
  await storePageReach(database, 'chen', REACH);
  expect(await id()).not.toBe(first);
});
