/*
 * Runs the waiting and the watching of a view list against a real query client, with HTTP requests
 * that the test answers or fails by hand. Because a request stays open until then, a test can
 * start several callers during one read. The number of requests shows whether they shared it.
 */
import { handHttp } from '@velmora/test-kit/hand-http';
import { expect, test } from 'vitest';
import { createWorkspaceQueryClient } from '../platform/workspace-query-client';
import { listedViews, putSavedViewInList, viewListKey, viewListQuery } from './view-list';
import { ensureViewList, watchViewList } from './view-list-waits';

const rowOf = (id: string, name = id) => ({ id, name, custom_table_id: 't' });

function openPage() {
  const client = createWorkspaceQueryClient();
  const { http, requests } = handHttp();
  const ensure = () => ensureViewList(client, http, 'board').then(({ data }) => data.map(({ id }) => id));
  const read = () => client.fetchQuery(viewListQuery(http, 'board'));
  return { client, requests, ensure, read };
}

test('everybody who needs the views waits for the same read, and gets its failure', async () => {
  const { requests, ensure, read } = openPage();
  // The order matters: read() starts the fetch, and ensure() then finds it running and returns its
  // promise.
  const outcomes = Promise.allSettled([read(), ensure()]);
  const reason = new TypeError('offline');
  await requests.at(0).fail(reason);
  const rejected = { status: 'rejected', reason };
  expect(await outcomes).toEqual([rejected, rejected]);
  expect(requests.calls).toHaveLength(1);
});

test('the views are read once, when they are first needed', async () => {
  const { client, requests, ensure } = openPage();
  // A screen that shows the views keeps them in the cache.
  client.setQueryDefaults(viewListKey('board'), { gcTime: Infinity });
  const first = ensure();
  await requests.at(0).answer({ data: [rowOf('a')] });
  // The second ensure() starts after the first has ended, so it takes the data from the cache and
  // not from a running read.
  expect([await first, await ensure()]).toEqual([['a'], ['a']]);
  expect(requests.calls).toHaveLength(1);
});

test('each new list of the kind is reported once, together with the previous one', async () => {
  const { client, requests, read } = openPage();
  const told: string[] = [];
  const names = (views: readonly { name: string }[]) => views.map(({ name }) => name).join(' ');
  const stop = watchViewList(client, 'board', (now, before) => told.push(`${names(before)} → ${names(now)}`));

  const first = read();
  await requests.at(0).answer({ data: [rowOf('a')] });
  await first;
  const [view] = listedViews(client, 'board');
  putSavedViewInList(client, 'board', { ...view!, name: '新名' });
  // This sets the list that is already there, so the watcher sees the same object and stays
  // silent.
  client.setQueryData(viewListKey('board'), client.getQueryData(viewListKey('board')));
  client.setQueryData(viewListKey('calendar'), { data: [], projects: [], view_order: {} });
  stop();
  putSavedViewInList(client, 'board', { ...view!, name: '沒人聽' });
  // Before the first read there was no list, which counts as no views, so nothing stands left of
  // the first arrow.
  expect(told).toEqual([' → a', 'a → 新名']);
});
