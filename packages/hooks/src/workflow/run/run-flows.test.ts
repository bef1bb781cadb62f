/*
 * Tests how runs are started, followed, stopped, retried and opened again, from the press to what
 * the person sees. Most tests use a page whose requests stay open until the test answers them, so
 * the order of the answers is the order of events. Run events are sent by hand through a socket
 * room. The results are read from the watched run, the error of the editor, the cached run list
 * and the old graph on the canvas. One test uses a site with tables instead, to count the runs
 * that were really stored.
 */
import { QueryClient, QueryObserver } from '@tanstack/react-query';
import { earlyIds } from '@velmora/core/http/early-ids';
import { HttpError } from '@velmora/core/http/http-client';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { NO_FILTERS, type RunListPage } from '@velmora/core/workflow/run/run-list';
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { readRun } from '@velmora/core/workflow/run/run-requests';
import { showsStopButton } from '@velmora/core/workflow/run/run-status';
import { OPEN_FAILED, RUN_FAILED, RUN_LOST, RUN_UNSURE } from '@velmora/core/workflow/run/run-words';
import { newWorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { loseFromPost } from '@velmora/test-kit/site/lose-from-post';
import { openSite } from '@velmora/test-kit/site/open-site';
import { handRunSocket } from '@velmora/test-kit/workflow/hand-run-socket';
import { handWorkflowSite } from '@velmora/test-kit/workflow/hand-workflow-site';
import { runTurn, workflowRun } from '@velmora/test-kit/workflow/run-records';
import { expect, it, onTestFinished } from 'vitest';
import { SEEDED_WORKFLOWS } from '@velmora/test-kit/site/workflow';
import { createEditorStore, SAVE_FAILED } from '../editor-store';
import { nodeOutputQuery } from '../node-data/node-output-query';
import { runListQuery } from './run-list-query';
import { createRunListStore } from './run-list-store';
import { createWorkflowRunParts } from './run-parts';

const GRAPH: WorkflowGraph = {
  nodes: [{ id: '1', name: '開始', type: 'manualTrigger', position: [0, 0] }],
};

/** The page of the workflow "w". The test responds to its requests. */
async function openPage() {
  const { http, editor, sent, next, open, answerRead, nextStart } = await handWorkflowSite(GRAPH);
  const queryClient = new QueryClient();
  const room = handRunSocket();
  const runList = createRunListStore();
  const socket = { get: () => room.socket as CollabSocket };
  const parts = createWorkflowRunParts({
    http,
    queryClient,
    editor,
    socket,
    runList,
  });
  // Runs even if the test fails, so that a run which is still followed does not stay so after its
  // test.
  onTestFinished(() => parts.stream.leave());
  const starts = () => sent('POST', '/workflows/w/runs');
  return {
    ...parts,
    http,
    queryClient,
    // The state is read anew at each call. A state object that was taken once would not show later
    // changes.
    editor: () => editor.getState(),
    watched: () => parts.runState.getState(),
    room,
    starts,
    next,
    open,
    answerRead,
    nextStart,
    /** Responds to the reads before a run of a graph that is saved. */
    async nextRun(pathEnd: string) {
      // The start request is sent after this read has been answered, so waiting for the start
      // first would hang. Tests with an unsaved change answer the read and the save themselves.
      await answerRead('w');
      return nextStart(pathEnd);
    },
    // Looks in the cache under the key of the unfiltered list. Before `readList`, nothing is there
    // and the result is an empty list.
    listed: () =>
      queryClient.getQueryData<RunListPage>(runListQuery(http, 'w', NO_FILTERS).queryKey)?.runs ?? [],
    async readList(...runs: WorkflowRun[]) {
      // Not awaited, because the promise cannot settle before the next line has answered the
      // request.
      void queryClient.fetchQuery(runListQuery(http, 'w', NO_FILTERS));
      await (await next('GET', '/runs?page=1')).answer({ data: runs });
    },
  };
}

it('a double click starts one run, which is added to the list', async () => {
  const { flows, starts, next, nextRun, watched, readList, listed, room } = await openPage();
  await readList(workflowRun('success', { id: 'old', created_at: '2026-07-01T00:00:00Z' }));
  // Not awaited, so that the second press comes while the first is still waiting for the site.
  void flows.runWorkflow('開始');
  expect(await flows.runWorkflow('開始')).toBeNull();
  await (await nextRun('/workflows/w/runs')).answer({ data: workflowRun('running') });
  expect(starts()).toHaveLength(1);
  // The new run "r" is put before the older one without reading the list again.
  expect([watched().run?.status, listed().map(({ id }) => id)]).toEqual(['running', ['r', 'old']]);

  await (await next('GET', '/runs/r')).answer({ data: workflowRun('running') });
  // The event makes the run be read once more, and the answer also replaces the "running" entry in
  // the list.
  room.send('r', '.run.finished', { run_id: 'r', status: 'success' });
  await (await next('GET', '/runs/r')).answer({ data: workflowRun('success') });
  expect(listed().map(({ status }) => status)).toEqual(['success', 'success']);
});

it('執行節點 also runs a node that was changed while its last run is working, and shows only the newer run', async () => {
  const { flows, editor, next, answerRead, nextRun, nextStart, watched } = await openPage();
  void flows.runOneNode('開始');
  const first = await nextRun('/run-node');
  // A move changes the position but not what the node does, so the next press counts as a repeat
  // and does not even start a save.
  editor().graph.getState().move('開始', [160, 0]);
  void flows.runOneNode('開始');
  expect(editor().saving).toBe(false);
  editor()
    .graph.getState()
    .update('開始', { parameters: { limit: 2 } });
  // The parameters differ from those of the first press, so this one is accepted. It has to save
  // the graph first, hence the PUT before the start.
  void flows.runOneNode('開始');
  await answerRead('w');
  await (await next('PUT', '/workflows/w/graph')).answer({ data: { id: 'w', name: 'w', is_active: false } });
  const second = await nextStart('/run-node');

  // The older run is answered after the newer one was requested. Its result is dropped, so nothing
  // is shown yet.
  await first.answer({ data: workflowRun('success', { id: 'first' }) });
  expect(watched().run).toBeNull();
  // Nothing was changed since the second start, so this press must not make the answer to that
  // start outdated.
  void flows.runOneNode('開始');
  await second.answer({ data: workflowRun('success', { id: 'second' }) });
  expect(watched().run?.id).toBe('second');
});

it('reads the output of a node that was opened during the run once that has ended', async () => {
  const { flows, http, queryClient, next, nextRun, room } = await openPage();
  void flows.runWorkflow('開始');
  await (await nextRun('/workflows/w/runs')).answer({ data: workflowRun('running') });
  await (await next('GET', '/runs/r')).answer({ data: workflowRun('running') });
  const output = new QueryObserver(queryClient, nodeOutputQuery(http, 'w', '開始'));
  // Subscribing starts the first read and keeps the query in use, so that it can be read again
  // when the run ends.
  onTestFinished(output.subscribe(() => {}));
  const outputOf = (runId: string) => ({ data: { run_id: runId, turns: [], lines: [] } });
  // During the run, the site still gives the output of an earlier run. This is what must be
  // replaced later.
  await (await next('GET', 'node_name=開始')).answer(outputOf('before'));

  room.send('r', '.run.finished', { run_id: 'r', status: 'success' });
  await (await next('GET', '/runs/r')).answer({ data: workflowRun('success') });
  await (await next('GET', 'node_name=開始')).answer(outputOf('r'));
  // The observer gets the new data some time after the request was answered, so the test polls for
  // it.
  await expect.poll(() => output.getCurrentResult().data?.run_id).toBe('r');
});

it('shows nothing of a run if another workflow was opened meanwhile', async () => {
  const { flows, nextRun, watched, open, editor, room, readList, listed } = await openPage();
  await readList();
  const first = flows.runWorkflow('開始');
  const second = flows.runOneNode('開始');
  await open('b');
  // Both presses are still waiting here. What the site answers from now on must not reach the page
  // of "b".
  flows.forget();
  await (await nextRun('/workflows/w/runs')).answer({ data: workflowRun('running') });
  await (await nextRun('/run-node')).fail(new HttpError(422, '', { message: '壞了。' }));
  await second;
  // The first run was started and is going, yet it is neither returned nor watched, and no channel
  // is joined for it. The refusal of the second does not appear as an error in "b".
  expect({ first: await first, run: watched().run, joined: room.joined(), error: editor().error }).toEqual({
    first: null,
    run: null,
    joined: [],
    error: '',
  });
  // The list belongs to "w" and not to the open page, so the started run is still added there.
  expect(listed().map(({ id }) => id)).toEqual(['r']);
});

it('starts one run in a workflow that the site was still creating at the first press, and says why it was refused', async () => {
  const { flows, editor, answerRead, nextStart } = await openPage();
  // An id that the page uses until the site has made the workflow. The press below has to wait for
  // the real one.
  const id = earlyIds.take();
  editor().openNew(newWorkflowRecord(id, '新的'));
  const run = flows.runWorkflow('開始');
  await earlyIds.create(id, async () => 'made-workflow');
  // The editor and the run both read the new workflow.
  await answerRead('made-workflow');
  await answerRead('made-workflow');
  // The first press was made under the early id and the second under the real one. Both mean the
  // same workflow, so the second returns null.
  expect([editor().workflow?.id, await flows.runWorkflow('開始')]).toEqual(['made-workflow', null]);
  await (
    await nextStart('/workflows/made-workflow/runs')
  ).fail(new HttpError(422, '', { message: '壞了。' }));
  expect([await run, editor().error]).toEqual([null, '壞了。']);
});

it('a run that could not be started is reported, also if the person sees another workflow by then', async () => {
  const told: (string | undefined)[] = [];
  // `onLostWords` returns the function that ends the subscription, so the listener is gone after
  // the test.
  onTestFinished(pageUnsavedWork.onLostWords((_words, refusal) => told.push(refusal)));
  const { flows, nextRun, open } = await openPage();
  const run = flows.runWorkflow('開始');
  const request = await nextRun('/workflows/w/runs');
  await open('b');
  await request.fail(new HttpError(422, '', { message: '點數不足。' }));
  // The editor now shows "b", so the message is told elsewhere and names the workflow it is about.
  expect([await run, told]).toEqual([null, ['「w」：點數不足。']]);
});

it('starts a run that waited for a save, or says that it did not start, if another workflow is open by then', async () => {
  const told: (string | undefined)[] = [];
  onTestFinished(pageUnsavedWork.onLostWords((_words, refusal) => told.push(refusal)));
  // In the first pass, the press itself causes the save. In the second, a save is already under
  // way when the press comes. `told` is shared by both passes, so the first must leave it empty.
  for (const isSaving of [false, true]) {
    const { flows, editor, next, answerRead, nextStart, open, starts } = await openPage();
    editor().graph.getState().move('開始', [160, 0]);
    if (isSaving) void editor().save();
    const run = flows.runWorkflow('開始');
    await answerRead('w');
    const save = await next('PUT', '/workflows/w/graph');
    // The other workflow is opened while the save is open, so the decision about the start is made
    // after the switch.
    await open('b');
    await save.answer({ data: { id: 'w', name: 'w', is_active: false } });
    if (!isSaving) await (await nextStart('/workflows/w/runs')).answer({ data: workflowRun('running') });
    await run;
    // The run that made its own save is started, with one request and no message. The one that
    // waited for another save is not started, and the person is told so.
    expect([starts().length, told]).toEqual(isSaving ? [0, [`「w」：${RUN_FAILED}`]] : [1, []]);
  }
});

it('follows a node that works in the background, and keeps the button 「執行」', async () => {
  const { flows, next, nextRun, watched, room } = await openPage();
  void flows.runOneNode('AI 委託');
  // The run counts as unfinished while its node waits, but a waiting run of a single node does not
  // show the stop button.
  const parked = workflowRun('waiting', { mode: 'node', nodes: [runTurn('AI 委託', 'waiting')] });
  await (await nextRun('/run-node')).answer({ data: parked });
  expect(watched().rowsByNode.get('AI 委託')?.[0]?.status).toBe('waiting');
  expect(showsStopButton(watched().run!)).toBe(false);

  void flows.stopRun();
  // The wish to stop is visible at once, before the site has answered anything.
  expect(watched().stopAsked).toBe(true);
  await (await next('GET', '/runs/r')).answer({ data: parked });
  room.send('r', '.run.finished', { run_id: 'r', status: 'cancelled' });
  // The event alone gives the final status and clears the wish to stop. No further read is
  // answered here.
  expect(watched()).toMatchObject({ run: { status: 'cancelled' }, stopAsked: false });
});

it('runs nothing if the graph cannot be saved', async () => {
  const { flows, next, answerRead, starts, editor } = await openPage();
  editor().graph.getState().move('開始', [160, 0]);
  const run = flows.runWorkflow('開始');
  await answerRead('w');
  // The run depends on the save, so this failure ends it before a start request is sent.
  await (await next('PUT', '/workflows/w/graph')).fail(new HttpError(500, ''));
  expect([await run, editor().error]).toEqual([null, SAVE_FAILED]);
  expect(starts()).toEqual([]);
});

it('starts nothing again by itself if no response arrives, but does so for the next press', async () => {
  const { site, http } = await openSite({ seeds: ['workflow'] });
  const { byHand: id } = SEEDED_WORKFLOWS;
  const editor = createEditorStore({ http, onWorkflow() {} });
  const queryClient = new QueryClient();
  const { flows, runState } = createWorkflowRunParts({
    ...{ http, queryClient, editor, socket: null, runList: createRunListStore() },
  });
  await editor.getState().open(id);
  const { name } = editor.getState().workflow!.graph!.nodes.find(({ type }) => type === 'manualTrigger')!;
  const runs = () => site.tables.workflowRuns.where({ workflowId: id });
  const list = new QueryObserver(queryClient, runListQuery(http, id, NO_FILTERS));
  onTestFinished(list.subscribe(() => {}));
  // Ends the newest run on the site, so that it does not count as still going at the next press
  // and can be retried.
  const failLast = () => site.tables.workflowRuns.patch(runs().at(-1)!.id, { status: 'failed' });

  for (const press of [() => flows.runWorkflow(name), () => flows.runOneNode(name), () => flows.retryRun()]) {
    const before = runs().length;
    // The site stores the run, but its response gets lost. Requests keep failing until `end` is
    // called.
    const end = loseFromPost(site);
    await press();
    // The message tells the person to look at 「執行紀錄」, so that list is read again. Here, that read fails too.
    await expect.poll(() => list.getCurrentResult().isError).toBe(true);
    end();
    await list.refetch();
    // Exactly one run was added, so the lost start was not repeated. With 4 runs before, there are
    // 5 now, and 6 after the next press.
    expect([editor.getState().error, runs().length]).toEqual([RUN_UNSURE, before + 1]);
    failLast();
    runState.getState().watch(await readRun(http, runs().at(-1)!.id));
    await press();
    expect([editor.getState().error, runs().length]).toEqual(['', before + 2]);
    failLast();
    // Leaves a failed run watched for the next pass. The retry in the last pass needs one from its
    // first press on.
    runState.getState().watch(await readRun(http, runs().at(-1)!.id));
  }
});

it('shows the graph of a past run until that run is deleted, but keeps showing a saved version', async () => {
  const { flows, next, watched, oldGraph, editor } = await openPage();
  // Connects a lost run with the canvas and the error. The returned function ends this after the
  // test.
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
  // The graph of the run leaves the canvas, although it was another run that the site could not
  // find.
  expect(await openGone()).toEqual([true, undefined, RUN_LOST]);

  // Clears the message and the watched run, so that the next check cannot pass or fail because of
  // leftovers.
  editor().dismissError();
  watched().stop();
  // The content has no real graph, so an empty one is shown. The id 7 becomes "v7".
  oldGraph.getState().showVersion({ id: '7', content: { graph: 'none' } });
  // The run is lost again, but a saved version does not depend on it. The version stays and no
  // error is shown.
  expect(await openGone()).toEqual([true, 'v7', '']);

  const unread = flows.openOldRun({ id: 'r' });
  await (await next('GET', '/runs/r')).fail();
  await unread;
  // A failure without the status 404 does not prove that the run is gone, so it is not marked as
  // lost.
  expect([watched().lost, editor().error]).toEqual([false, OPEN_FAILED]);
});

it('says what a retry is waiting for, and removes the message about a refused stop when the run has ended', async () => {
  const { flows, next, nextStart, watched, editor } = await openPage();
  watched().watch(workflowRun('failed'));
  const held = flows.retryRun();
  // The site accepts the retry but gives no run yet. The press therefore returns null, and a line
  // says what it waits for.
  await (await nextStart('/runs/r/retry')).answer({ held: true });
  expect([await held, watched().heldRetry]).toEqual([null, '已排隊，等這段對話的執行結束後開始。']);

  const retry = flows.retryRun();
  await (await nextStart('/runs/r/retry')).answer({ data: workflowRun('running', { id: 'next' }) });
  await (await next('GET', '/runs/next')).answer({ data: workflowRun('running', { id: 'next' }) });
  // A retry that really starts removes the line about waiting.
  expect([(await retry)?.id, watched().run?.id, watched().heldRetry]).toEqual(['next', 'next', '']);

  const stop = flows.stopRun();
  await (await next('POST', '/runs/next/cancel')).fail(new HttpError(403, '', { message: '不能停止。' }));
  await stop;
  // After the refusal, the wish to stop is taken back, so the person can ask again.
  expect([watched().stopAsked, editor().error]).toEqual([false, '不能停止。']);
  // Once the run has ended, there is nothing left to stop and the message would be out of date.
  watched().runFinished({ status: 'success', error: null });
  expect(editor().error).toBe('');
});

it('a refused stop is reported, also if another workflow is open by then', async () => {
  const told: (string | undefined)[] = [];
  onTestFinished(pageUnsavedWork.onLostWords((_words, refusal) => told.push(refusal)));
  const { flows, next, watched, open, stream } = await openPage();
  watched().watch(workflowRun('running'));
  const stop = flows.stopRun();
  const request = await next('POST', '/runs/r/cancel');
  await open('b');
  // The page no longer follows the run when the refusal arrives, so the name in the message cannot
  // depend on the watched run.
  stream.leave();
  await request.fail(new HttpError(403, '', { message: '不能停止。' }));
  await stop;
  expect(told).toEqual(['「w」：不能停止。']);
});
