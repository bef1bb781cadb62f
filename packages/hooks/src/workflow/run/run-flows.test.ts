import { QueryClient } from '@tanstack/react-query';
import { HttpError } from '@velmora/core/http/http-client';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { NO_FILTERS, type RunListPage } from '@velmora/core/workflow/run/run-list';
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { showsStopButton } from '@velmora/core/workflow/run/run-status';
import { OPEN_FAILED, RUN_FAILED, RUN_LOST, RUN_UNSURE } from '@velmora/core/workflow/run/run-words';
import { handRunSocket } from '@velmora/test-kit/workflow/hand-run-socket';
import { handWorkflowSite } from '@velmora/test-kit/workflow/hand-workflow-site';
import { runPass, workflowRun } from '@velmora/test-kit/workflow/run-records';
import { expect, it, onTestFinished } from 'vitest';
import { SAVE_FAILED } from '../editor-store';
import { runListQuery } from './run-list-query';
import { createRunListStore } from './run-list-store';
import { createWorkflowRunParts } from './run-parts';

const GRAPH: WorkflowGraph = {
  nodes: [{ id: '1', name: '開始', type: 'manualTrigger', position: [0, 0] }],
};

/** The page of the workflow "w". The test responds to its requests. */
async function openPage() {
  const { http, editor, sent, next, open, saveGraph } = await handWorkflowSite(GRAPH);
  const queryClient = new QueryClient();
  const room = handRunSocket();
  const runList = createRunListStore();
  const socket = { get: () => room.socket as CollabSocket };
  const parts = createWorkflowRunParts({ http, queryClient, editor, socket, runList, drawsCanvas: true });
  onTestFinished(() => parts.stream.leave());
  const starts = () => sent('POST', '/workflows/w/runs');
  return {
    ...parts,
    editor: () => editor.getState(),
    watched: () => parts.runState.getState(),
    room,
    starts,
    next,
    open,
    saveGraph,
    keyOf: (at: number) => (starts()[at]!.args[1]!.json as { client_key: string }).client_key,
    listed: () =>
      queryClient.getQueryData<RunListPage>(runListQuery(http, 'w', NO_FILTERS).queryKey)?.runs ?? [],
    async readList(...runs: WorkflowRun[]) {
      void queryClient.fetchQuery(runListQuery(http, 'w', NO_FILTERS));
      await (await next('GET', '/runs?page=1')).answer({ data: runs });
    },
  };
}

it('a double click starts one run, which is added to the list', async () => {
  const { flows, starts, next, watched, readList, listed, room } = await openPage();
  await readList(workflowRun('success', { id: 'old', created_at: '2026-07-01T00:00:00Z' }));
  void flows.runWorkflow('開始');
  expect(await flows.runWorkflow('開始')).toBeNull();
  await (await next('POST', '/workflows/w/runs')).answer({ data: workflowRun('running') });
  expect(starts()).toHaveLength(1);
  expect([watched().run?.status, listed().map(({ id }) => id)]).toEqual(['running', ['r', 'old']]);

  await (await next('GET', '/runs/r')).answer({ data: workflowRun('running') });
  room.send('r', '.run.finished', { run_id: 'r', status: 'success' });
  await (await next('GET', '/runs/r')).answer({ data: workflowRun('success') });
  expect(listed().map(({ status }) => status)).toEqual(['success', 'success']);
});

it('shows nothing of a run if another workflow was opened meanwhile', async () => {
  const { flows, next, watched, open, editor, room, readList, listed } = await openPage();
  await readList();
  const first = flows.runWorkflow('開始');
  const second = flows.runOneNode('開始');
  await open('b');
  flows.forget();
  await (await next('POST', '/workflows/w/runs')).answer({ data: workflowRun('running') });
  await (await next('POST', '/run-node')).fail(new HttpError(422, '', { message: '壞了。' }));
  await second;
  expect([await first, watched().run, room.joined(), editor().error]).toEqual([null, null, [], '']);
  expect(listed().map(({ id }) => id)).toEqual(['r']);
});

it('follows a node that works in the background, and keeps the button 「執行」', async () => {
  const { flows, next, watched, room } = await openPage();
  void flows.runOneNode('AI 委託');
  const parked = workflowRun('waiting', { mode: 'node', nodes: [runPass('AI 委託', 'waiting')] });
  await (await next('POST', '/run-node')).answer({ data: parked });
  expect(watched().rowsByNode.get('AI 委託')?.[0]?.status).toBe('waiting');
  expect(showsStopButton(watched().run!)).toBe(false);

  void flows.stopRun();
  expect(watched().stopAsked).toBe(true);
  await (await next('GET', '/runs/r')).answer({ data: parked });
  room.send('r', '.run.finished', { run_id: 'r', status: 'cancelled' });
  expect(watched()).toMatchObject({ run: { status: 'cancelled' }, stopAsked: false });
});

it('runs nothing if the graph cannot be saved', async () => {
  const { flows, next, starts, editor } = await openPage();
  editor().graph.getState().move('開始', [160, 0]);
  const run = flows.runWorkflow('開始');
  await (await next('PUT', '/workflows/w/graph')).fail(new HttpError(500, ''));
  expect([await run, editor().error]).toEqual([null, SAVE_FAILED]);
  expect(starts()).toEqual([]);
});

it('repeats the request for the same run if it is not known whether it started', async () => {
  const { flows, next, editor, keyOf, saveGraph } = await openPage();
  /** `looks` is the number of times that the page searches for the run without finding it. */
  const press = async (looks: number, fail?: Error) => {
    const run = flows.runWorkflow('開始');
    await (await next('POST', '/workflows/w/runs')).fail(fail);
    for (let look = 0; look < looks; look += 1) await (await next('GET', '/runs?page=1')).fail();
    await run;
    return editor().error;
  };
  expect(await press(1)).toBe(RUN_UNSURE);
  // 「啟用」, renaming and saving the settings return a new record with the same graph, so the next press still asks for
  // the same run.
  editor().applyWorkflow({ ...editor().workflow!, name: '新名字' });
  expect(await press(0, new HttpError(403, ''))).toBe(RUN_FAILED);
  expect(await press(1, new HttpError(502, ''))).toBe(RUN_UNSURE);
  expect([keyOf(1) === keyOf(0), keyOf(2) === keyOf(1)]).toEqual([true, false]);

  // After a change of the graph, another run is started.
  editor().graph.getState().move('開始', [160, 0]);
  void flows.runWorkflow('開始');
  expect(editor().error).toBe('');
  await saveGraph('w');
  await next('POST', '/workflows/w/runs');
  expect(keyOf(3)).not.toBe(keyOf(2));
});

it('finds a run whose response was lost, and the next press starts another one', async () => {
  const { flows, next, editor, keyOf, watched } = await openPage();
  const lose = async () => {
    const run = flows.runWorkflow('開始');
    await (await next('POST', '/workflows/w/runs')).fail();
    return { run };
  };
  const answerLook = async (id: string, clientKey: string | undefined) => {
    const found = workflowRun('success', { id, client_key: clientKey, nodes: [] });
    await (await next('GET', '/runs?page=1')).answer({ data: [workflowRun('running', { id: 'x' }), found] });
    await (await next('GET', `/runs/${id}`)).answer({ data: found });
  };
  const first = await lose();
  await answerLook('at-once', keyOf(0));
  await first.run;
  expect([watched().run?.id, editor().error]).toEqual(['at-once', '']);

  // The request may reach the site only after the first search, so the page searches once more.
  const second = await lose();
  await (await next('GET', '/runs?page=1')).answer({ data: [] });
  await second.run;
  expect(editor().error).toBe(RUN_UNSURE);
  await answerLook('later', keyOf(1));
  await expect.poll(() => watched().run?.id).toBe('later');
  expect(editor().error).toBe('');

  void flows.runWorkflow('開始');
  await next('POST', '/workflows/w/runs');
  expect(new Set([keyOf(0), keyOf(1), keyOf(2)]).size).toBe(3);
});

it('shows the graph of a past run until that run is deleted, but keeps showing a saved version', async () => {
  const { flows, next, watched, oldGraph, editor } = await openPage();
  onTestFinished(flows.followLostRuns());
  const openGone = async () => {
    const opening = flows.openOldRun({ id: 'gone' });
    await (await next('GET', '/runs/gone')).fail(new HttpError(404, ''));
    await opening;
    return [watched().lost, oldGraph.getState().viewing?.id, editor().error];
  };
  const opening = flows.openOldRun({ id: 'r' });
  await (await next('GET', '/runs/r')).answer({ data: workflowRun('failed', { graph: GRAPH }) });
  await opening;
  expect([watched().run?.id, oldGraph.getState().viewing?.id]).toEqual(['r', 'r']);
  expect(await openGone()).toEqual([true, undefined, RUN_LOST]);

  editor().dismissError();
  watched().stop();
  oldGraph.getState().showVersion({ id: '7', content: { graph: 'none' } });
  expect(await openGone()).toEqual([true, 'v7', '']);

  const unread = flows.openOldRun({ id: 'r' });
  await (await next('GET', '/runs/r')).fail();
  await unread;
  expect([watched().lost, editor().error]).toEqual([false, OPEN_FAILED]);
});

it('says what a retry is waiting for, and removes the message about a refused stop when the run has ended', async () => {
  const { flows, next, watched, editor } = await openPage();
  watched().watch(workflowRun('failed'));
  const held = flows.retryRun();
  await (await next('POST', '/runs/r/retry')).answer({ held: true });
  expect([await held, watched().heldRetry]).toEqual([null, '已排隊，等這段對話的執行結束後開始。']);

  const retry = flows.retryRun();
  await (await next('POST', '/runs/r/retry')).answer({ data: workflowRun('running', { id: 'next' }) });
  await (await next('GET', '/runs/next')).answer({ data: workflowRun('running', { id: 'next' }) });
  expect([(await retry)?.id, watched().run?.id, watched().heldRetry]).toEqual(['next', 'next', '']);

  const stop = flows.stopRun();
  await (await next('POST', '/runs/next/cancel')).fail(new HttpError(403, '', { message: '不能停止。' }));
  await stop;
  expect([watched().stopAsked, editor().error]).toEqual([false, '不能停止。']);
  watched().runFinished({ status: 'success', error: null });
  expect(editor().error).toBe('');
});
