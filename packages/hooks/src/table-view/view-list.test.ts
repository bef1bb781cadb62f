/*
 * Checks how the cached list of views reacts to local changes and to new reads. Each test fills
 * the cache through a real query and then compares names for the order, and objects with toBe for
 * identity. Identity matters because unchanged views must keep their object to avoid being drawn
 * again.
 */
import type { HttpClient } from '@velmora/core/http/http-client';
import type { BoardView } from '@velmora/core/table-view/table-view';
import { expect, test } from 'vitest';
import { createWorkspaceQueryClient } from '../platform/workspace-query-client';
import {
  addViewToList,
  dropViewFromList,
  listedViews,
  placeViewsInList,
  putSavedViewInList,
  putViewInList,
  viewListKey,
  viewListQuery,
} from './view-list';

const rowOf = (id: string, name = id) => ({ id, name, custom_table_id: 't', board_title_picks: ['title'] });

/** Each read waits until `answer` is called. */
function siteWithViews() {
  // Holds the reads that have no answer yet, oldest first. An answer removes its read, so reads()
  // counts only those still open.
  const waiting: ((data: object[]) => void)[] = [];
  const http = {
    json: () => new Promise((resolve) => waiting.push((data) => resolve({ data }))),
  } as unknown as HttpClient;
  return {
    http,
    reads: () => waiting.length,
    async answer(...data: object[]) {
      // The request may not have been sent yet when the test wants to answer it.
      await expect.poll(() => waiting.length).toBeGreaterThan(0);
      waiting.shift()!(data);
    },
  };
}

async function openList(...rows: object[]) {
  const client = createWorkspaceQueryClient();
  const site = siteWithViews();
  const read = () => client.fetchQuery(viewListQuery(site.http, 'board'));
  const first = read();
  await site.answer(...rows);
  await first;
  const views = () => listedViews(client, 'board');
  const names = () => views().map(({ name }) => name);
  return { client, site, read, views, names };
}

test('changing one view keeps the objects of the others', async () => {
  const { client, site, read, views, names } = await openList(rowOf('a'), rowOf('b'), rowOf('c'));
  const [a, b, c] = views() as [BoardView, BoardView, BoardView];

  putViewInList(client, 'board', { id: 'b', name: '新名' });
  expect(views()[1]).toEqual({ ...b, name: '新名' });
  dropViewFromList(client, 'board', 'a');
  // Without a, the list is b, c, so c has moved from index 2 to 1 and is still the same object.
  expect(views()[1]).toBe(c);

  addViewToList(client, 'board', a);
  const list = client.getQueryData(viewListKey('board'));
  // Neither a second view with the id a nor the removal of an unknown id may write to the cache,
  // so the list object itself stays.
  addViewToList(client, 'board', { ...a, name: '另一份' });
  dropViewFromList(client, 'board', 'gone');
  expect(client.getQueryData(viewListKey('board'))).toBe(list);
  expect(names()).toEqual(['新名', 'c', 'a']);

  const again = read();
  await site.answer(rowOf('a'), rowOf('c'), rowOf('b'));
  await again;
  expect(names()).toEqual(['a', 'c', 'b']);
  // The response has new row objects in another order, yet a and c keep the held ones although
  // their positions changed.
  expect(views()[0]).toBe(a);
  expect(views()[1]).toBe(c);
});

test('reordering the views of a group does not move those of other groups', async () => {
  const { client, views, names } = await openList(rowOf('a'), rowOf('x'), rowOf('b'), rowOf('y'), rowOf('c'));
  const [a, x] = views();
  placeViewsInList(client, 'board', ['c', 'gone', 'a', 'b']);
  // The named views hold positions 0, 2 and 4, which are filled with c, a and b in turn. The
  // unknown id takes no position, and x and y stay at 1 and 3.
  expect(names()).toEqual(['c', 'x', 'a', 'y', 'b']);
  expect([views()[2], views()[1]]).toEqual([a, x]);
});

test('a read that began before a save does not restore the old list', async () => {
  const { client, site, read, views, names } = await openList(rowOf('a'), rowOf('b'));
  const [a] = views() as [BoardView];

  const again = read();
  // The read must be under way before the changes, or it would count them as made earlier and
  // accept the old rows.
  await expect.poll(site.reads).toBe(1);
  putSavedViewInList(client, 'board', { ...a, name: '新名' });
  dropViewFromList(client, 'board', 'b');
  await site.answer(rowOf('a'), rowOf('b'));
  // The old answer was taken from the queue, so one open read here means that the query has asked
  // again.
  await expect.poll(site.reads).toBe(1);
  expect(names()).toEqual(['新名']);

  await site.answer(rowOf('a', '新名'));
  expect((await again).data).toHaveLength(1);
  expect(names()).toEqual(['新名']);
});

test('if no list was read, nothing changes', () => {
  const client = createWorkspaceQueryClient();
  dropViewFromList(client, 'board', 'a');
  expect(client.getQueryData(viewListKey('board'))).toBeUndefined();
});
