/*
 * Sends `startRun` and `runNode` to a test site whose answers are disturbed, to check what the
 * caller gets when the list of runs or the start request itself fails. Each test opens its own
 * site with one workflow.
 */
import { openSite } from '@velmora/test-kit/site/open-site';
import { mayHaveBeenDone } from '../../http/request-failures';
import { expect, it } from 'vitest';
import { runEndpoints } from './run-endpoints';
import { runNode, startRun } from './run-requests';

async function openWorkflow() {
  const opened = await openSite();
  opened.site.tables.workflows.put({
    id: 'a',
    ownerId: 'lin',
    name: 'a',
    isActive: false,
    deletedAt: null,
    graph: { nodes: [{ id: '1', name: '開始', type: 'manualTrigger', position: [0, 0] }] },
  });
  return opened;
}

it('starts a run although 「執行紀錄」 cannot be read', async () => {
  const { site, http } = await openWorkflow();
  // The list only serves to find a run whose response was lost, so `prepare` drops this error and
  // the start is still sent.
  site.disturb({ path: runEndpoints.list.path, method: 'GET', answer: { status: 500 } });
  expect(await startRun(http, 'a', '開始')).toMatchObject({ trigger_node: '開始' });
});

it('soon tells that nobody knows whether a node runs if its request was lost, although a run may take minutes', async () => {
  const { site, http } = await openWorkflow();
  site.disturb({ path: runEndpoints.startNode.path, cut: true });
  await expect(runNode(http, 'a', '開始')).rejects.toSatisfy(mayHaveBeenDone);
  // Bounds how often the list is searched for the lost run before the error reaches the caller.
  expect(site.askedFor(runEndpoints.list).length).toBeLessThan(10);
});
