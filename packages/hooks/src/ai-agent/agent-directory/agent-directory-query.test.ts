/*
 * Runs the directory query against a fake site to show when it reads again and when it keeps its
 * data. Each call of `directory` creates a separate client, whose cache is shared by the visits of
 * that test. The order of visits and marks therefore decides each expected name.
 */
import { QueryObserver } from '@tanstack/react-query';
import { nextTurn } from '@velmora/test-kit/ai-agent/hand-site';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { createWorkspaceQueryClient } from '../../platform/workspace-query-client';
import { agentDirectoryQuery, markAgentDirectoryStale } from './agent-directory-query';

/**
 * The site's response holds one Agent, named after the number of the request. The Agent in the chat config is named
 * "0".
 */
function directory(readAgoMs = 1000) {
  const client = createWorkspaceQueryClient();
  const site = { reads: 0, isUp: true };
  const load = async () => {
    if (!site.isUp) throw new Error('down');
    return [{ id: 'a', name: String(++site.reads) }];
  };
  const visit = async (during = () => {}) => {
    // The initial data and its time only count while the cache has no data for this query.
    const observer = new QueryObserver(
      client,
      agentDirectoryQuery(load, [{ id: 'a', name: '0' }], Date.now() - readAgoMs),
    );
    const leave = observer.subscribe(() => {});
    during();
    await nextTurn();
    const name = observer.getCurrentResult().data?.[0]?.name;
    leave();
    await nextTurn();
    return name;
  };
  return { site, visit, markStale: () => markAgentDirectoryStale(client) };
}

test('after a change, the Agents are read again at once if they are on screen, otherwise at the next visit', async () => {
  const { expectError } = watchConsoleErrors();
  const { site, visit, markStale } = directory();
  // Data that is 1 second old is below the limit of 5 minutes, so the first visit reads nothing.
  expect([await visit(), await visit(markStale), await visit()]).toEqual(['0', '1', '1']);
  markStale();
  expect(await visit()).toBe('2');

  // A failed read keeps the data of the last good one, so the name stays "2".
  site.isUp = false;
  expect(await visit(markStale)).toBe('2');
  await expectError('[ai-app] agent list refresh failed:');
});

test('a visit hours after the last read shows what others have changed meanwhile', async () => {
  // One hour is over the limit, so the first visit reads, and the second finds fresh data.
  const { visit } = directory(3_600_000);
  expect([await visit(), await visit()]).toEqual(['1', '1']);
});

test('if an Agent was changed before the first visit, the Agents are read again', async () => {
  const { visit, markStale } = directory();
  // The mark is newer than the initial data, which makes that data stale.
  markStale();
  expect([await visit(), await visit()]).toEqual(['1', '1']);
});
