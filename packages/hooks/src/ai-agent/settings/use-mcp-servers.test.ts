/*
 * Tests the cached list of MCP servers against a site whose requests are answered by hand. An
 * observer stands in for a screen: it starts the first read and keeps the query active. Each
 * request has to be answered or failed in the order in which the test expects it.
 */
import { QueryObserver } from '@tanstack/react-query';
import { createHandSite, nextTurn } from '@velmora/test-kit/ai-agent/hand-site';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, onTestFinished, test } from 'vitest';
import { createWorkspaceQueryClient } from '../../platform/workspace-query-client';
import {
  dropServer,
  lookAtMcpServersAgain,
  markMcpServersStale,
  mcpServersQuery,
  putSavedServer,
  reloadMcpServers,
} from './use-mcp-servers';

test('the cached list follows saves and deletes, stays sorted by name, and is kept after a failed read', async () => {
  const { expectError } = watchConsoleErrors();
  const site = createHandSite();
  const client = createWorkspaceQueryClient();
  const observer = new QueryObserver(client, mcpServersQuery(site.http));
  // `subscribe` returns the function that unsubscribes, so the observer is removed even if an
  // expectation fails.
  onTestFinished(observer.subscribe(() => {}));
  const list = () => observer.getCurrentResult().data;

  const read = await site.next();
  expect(read.line).toBe('GET /ai-agent/api/mcp-servers');
  read.answer({ data: ['a', 'b', 'c'].map((id) => ({ id, name: id })), new_server_permissions: '/new' });
  await expect.poll(list).toBeDefined();

  const first = list()!.data[0]!;
  // The new name moves server `a` from the front to the end. With `d` added and `b` dropped, the
  // order is c, d, z.
  putSavedServer(client, { ...first, name: 'z' });
  putSavedServer(client, { ...first, id: 'd', name: 'd' });
  dropServer(client, 'b');
  await nextTurn();
  // The writers change the rows only, and must keep the other fields of the answer.
  expect(list()?.new_server_permissions).toBe('/new');

  const reloaded = reloadMcpServers(client);
  (await site.next()).fail();
  // A failed reload does not reject. It resolves with the rows that were cached before.
  expect((await reloaded).map(({ name }) => name)).toEqual(['c', 'd', 'z']);
  await expectError('[use-mcp-servers] load failed:');

  // If the read after a lost response fails too, the list does not change.
  void lookAtMcpServersAgain(client, site.http);
  (await site.next()).fail();
  void lookAtMcpServersAgain(client, site.http);
  (await site.next()).answer({ data: [{ id: 'made', name: 'made' }] });
  await expect.poll(() => list()?.data.map(({ id }) => id)).toEqual(['made']);

  // The list is in use by the observer, so marking it stale starts a read at once.
  markMcpServersStale(client);
  (await site.next()).answer({ data: [] });
  await expect.poll(() => list()?.data).toEqual([]);
});

test('a list that could not be read is read again when the person comes back', async () => {
  const { expectError } = watchConsoleErrors();
  const site = createHandSite();
  const client = createWorkspaceQueryClient();
  const observer = new QueryObserver(client, mcpServersQuery(site.http));
  onTestFinished(observer.subscribe(() => {}));
  (await site.next()).fail();
  await expect.poll(() => observer.getCurrentResult().isError).toBe(true);
  await expectError('[use-mcp-servers] load failed:');

  // Nothing is cached here, so this has to work from the error state as well.
  void lookAtMcpServersAgain(client, site.http);
  (await site.next()).answer({ data: [{ id: 'a', name: 'a' }] });
  await expect.poll(() => observer.getCurrentResult().data?.data).toHaveLength(1);
});
