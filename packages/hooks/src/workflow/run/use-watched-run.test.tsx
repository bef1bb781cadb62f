import { useQueryClient } from '@tanstack/react-query';
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { RUN_NODE_UNREAD } from '@velmora/core/workflow/run/run-words';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { handWorkflowSite } from '@velmora/test-kit/workflow/hand-workflow-site';
import { runTurn, workflowRun } from '@velmora/test-kit/workflow/run-records';
import type { ReactNode } from 'react';
import { expect, it } from 'vitest';
import { HttpClientContext } from '../../http/http-client-context';
import { createRunStateStore } from './run-state';
import { useRunList, type RunList } from './use-run-list';
import { useRunNodeAssignment, type RunNodeAssignment } from './use-run-node-assignment';
import { useRunNodeData, type RunNodeData } from './use-run-node-data';
import { useRunState, useWatchedRun, type WatchedRun } from './use-watched-run';

const GRAPH = {
  nodes: ['開始', '寄信'].map((name) => ({
    id: name,
    name,
    type: 'code',
    position: [0, 0] as [number, number],
  })),
  connections: { 開始: { main: [[{ node: '寄信', type: 'main', index: 0 }]] } },
};

/** Draws a component. The test responds to its requests. */
async function draw(content: (site: Awaited<ReturnType<typeof handWorkflowSite>>) => ReactNode) {
  const site = await handWorkflowSite(GRAPH);
  await openApp({ app: <HttpClientContext value={site.http}>{content(site)}</HttpClientContext> });
  return site;
}

it('watches a started run, and lists it if it matches the filters', async () => {
  const seen = {} as { watched: WatchedRun; list: RunList; run: WorkflowRun | null };
  function App({ site }: { site: Awaited<ReturnType<typeof handWorkflowSite>> }) {
    const queryClient = useQueryClient();
    seen.watched = useWatchedRun({ editor: site.editor, http: site.http, socket: null, queryClient });
    seen.run = useRunState(seen.watched.runState, ({ run }) => run);
    seen.list = useRunList(seen.watched.runList, 'w');
    return null;
  }
  const { next, nextStart, answerRead } = await draw((site) => <App site={site} />);
  await (await next('GET', '/runs?page=1')).answer({ data: [], meta: { last_page: '3' } });
  await expect.poll(() => seen.list).toMatchObject({ loading: false, shown: { runs: [], lastPage: 3 } });

  void seen.watched.flows.runWorkflow('開始');
  await answerRead('w');
  await (await nextStart('/workflows/w/runs')).answer({ data: workflowRun('running') });
  await expect.poll(() => seen.run?.id).toBe('r');

  seen.list.setStatus('failed');
  const failing = await next('GET', '/runs?status=failed&page=1');
  await failing.fail();
  await expect.poll(() => seen.list).toMatchObject({ failed: true, shown: { lastPage: 3 } });
});

it('shows items that the events contained, and reads the others', async () => {
  const seen = {} as { data: RunNodeData; assignment: RunNodeAssignment };
  const state = createRunStateStore();
  const sending = (status: 'success' | 'failed') => runTurn('寄信', status, { node_type: 'aiAssignment' });
  const nodes = [runTurn('開始', 'success'), sending('success')];
  state.getState().watch(workflowRun('running', { graph: GRAPH, nodes }));
  state.getState().nodeItems('開始-1', [{ json: 1, line: 0 }]);
  function Panel() {
    const row = useRunState(state, ({ rowsByNode }) => rowsByNode.get('寄信')![0]!);
    seen.data = useRunNodeData(state, 'r', row);
    seen.assignment = useRunNodeAssignment('r', row);
    return null;
  }
  const { next } = await draw(() => <Panel />);
  await expect
    .poll(() => seen.data)
    .toMatchObject({ input: { itemLists: [[1]] }, output: { itemLists: [[]] }, loading: true });
  await (await next('GET', '/nodes/寄信-1')).fail();
  await expect.poll(() => seen.data.error).toBe(RUN_NODE_UNREAD);
  state.getState().nodeItems('寄信-1', [{ json: 2, line: 1 }]);
  await expect.poll(() => seen.data).toMatchObject({ output: { itemLists: [[], [2]] }, error: '' });

  const progress = { state: 'running', goals: [], progress: [], outputs: [], context: [] };
  await (await next('GET', '/assignment')).answer({ data: progress });
  await expect.poll(() => seen.assignment.progress?.state).toBe('running');
  // The new status causes another read. If it fails, the previous items stay.
  state.getState().nodeFinished(sending('failed'));
  await (await next('GET', '/assignment')).fail();
  await expect.poll(() => seen.assignment.error).not.toBe('');
  expect(seen.assignment.progress?.state).toBe('running');
});
