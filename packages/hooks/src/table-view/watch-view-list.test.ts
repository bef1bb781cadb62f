/*
 * Checks that the watcher reports real changes of one kind's list, and ignores everything else
 * that happens in the query cache. The list changes through a read answered by hand, a saved view
 * and direct writes to the cache, and each report is noted as the old names, an arrow and the new
 * names.
 */
import { handHttp } from '@velmora/test-kit/hand-http';
import { expect, test } from 'vitest';
import { createWorkspaceQueryClient } from '../platform/workspace-query-client';
import { listedViews, putSavedViewInList, viewListKey, viewListQuery } from './view-list';
import { watchViewList } from './watch-view-list';

const rowOf = (id: string, name = id) => ({ id, name, custom_table_id: 't' });

function openPage() {
  const client = createWorkspaceQueryClient();
  const { http, requests } = handHttp();
  const read = () => client.fetchQuery(viewListQuery(http, 'board'));
  return { client, requests, read };
}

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
  // Writing the same list back gives no new object, so nothing is reported.
  client.setQueryData(viewListKey('board'), client.getQueryData(viewListKey('board')));
  client.setQueryData(viewListKey('calendar'), { data: [], projects: [], view_order: {} });
  stop();
  // Changes the list after stop(), so this name must not appear below.
  putSavedViewInList(client, 'board', { ...view!, name: '沒人聽' });
  expect(told).toEqual([' → a', 'a → 新名']);
});
