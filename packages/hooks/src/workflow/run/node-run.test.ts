/*
 * Checks running a single node from its open window, from pressing the button to the items that
 * are returned and shown. Each test starts a run, keeps its promise, and then answers the save,
 * the read of the graph, the start and the item reads by hand. Results are checked in two places:
 * the promise gives what can be pinned, or null, and the view gives what the window shows. Errors
 * go to the window if it is still open, and otherwise to the editor.
 */
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { RunNodeRow, WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { NOT_REACHED, RUN_LOST, RUN_OTHER_GRAPH, RUN_STOPPED } from '@velmora/core/workflow/run/run-words';
import { earlyIds } from '@velmora/core/http/early-ids';
import { HttpError } from '@velmora/core/http/http-client';
import { newWorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { handRunSocket } from '@velmora/test-kit/workflow/hand-run-socket';
import { handWorkflowSite } from '@velmora/test-kit/workflow/hand-workflow-site';
import { runTurn, workflowRun } from '@velmora/test-kit/workflow/run-records';
import { expect, it } from 'vitest';
import { createNodeSettingsStore } from '../node-form/node-settings-store';
import { createNodeRun, nodeRunFor } from './node-run';

const GRAPH: WorkflowGraph = {
  nodes: ['讀訂單', '寄信給客戶'].map((name, at) => ({ id: `${at}`, name, type: 'code', position: [0, 0] })),
};

/** The open node 讀訂單 in the workflow "w". The test responds to the requests. */
async function openWindow() {
  const { http, editor, sent, next, open, saveGraph, nextStart, answerRead } = await handWorkflowSite(GRAPH);
  const room = handRunSocket();
  const { graph, typeOf } = editor.getState();
  // Uses the editor's own graph, so that applying the copy makes the workflow unsaved and loading
  // another graph closes the node.
  const settings = createNodeSettingsStore({ graph, typeOf });
  const remembered: string[] = [];
  const remember = ({ status }: WorkflowRun) => void remembered.push(status);
  const store = createNodeRun({
    http,
    editor,
    settings,
    socketOf: () => room.socket,
    remember,
    rereadAfter() {},
  });
  settings.getState().open('讀訂單');
  return {
    open,
    next,
    room,
    remembered,
    saveGraph,
    nextStart,
    answerRead,
    editor: () => editor.getState(),
    settings: () => settings.getState(),
    store: () => store.getState(),
    // Not to be awaited before the requests are answered, since the promise stays open until then.
    run: () => store.getState().run(),
    asked: () => sent('POST', '/run-node').map(({ args: [, options] }) => options?.json),
    // The view is asked for by workflow and node, so a test can check that a run does not appear
    // under another one.
    view: (nodeName = '讀訂單', workflowId = 'w') => nodeRunFor(store.getState(), { workflowId, nodeName }),
    /** Responds with the ended run of the node. */
    async endRun(status: string, ...nodes: RunNodeRow[]) {
      // A run without a save first reads the graph, because another window may have saved a newer one.
      const wasSaved = sent('PUT', '/workflows/w/graph').length > 0;
      // Any earlier save in this window counts, not just one that belongs to the current run.
      if (!wasSaved) await answerRead('w');
      await (await nextStart('/run-node')).answer({ data: workflowRun(status, { nodes }) });
    },
    /** Responds to the read of one pass with one item. */
    async giveItem(rowId: string, value: unknown) {
      // `line: 1` puts the item on the second output, so the expected lists are an empty one
      // followed by one with the item.
      const row = { ...runTurn('讀訂單', 'success'), output_items: [{ json: value, line: 1 }] };
      await (await next('GET', `/nodes/${rowId}`)).answer({ data: row });
    },
  };
}

it('runs the node that was open when the button was pressed, whatever is open once it is saved', async () => {
  const { settings, run, saveGraph, asked, endRun, view } = await openWindow();
  // Makes the copy differ from the node, so the run has to save first.
  settings().setValue('code', 'return 1');
  const pressed = run();
  settings().close();
  settings().open('寄信給客戶');
  await saveGraph('w');
  await endRun('success', runTurn('讀訂單', 'success'));
  expect(asked()).toEqual([expect.objectContaining({ node_name: '讀訂單' })]);
  // The run succeeded, but its node is no longer the open one, so there is nothing to hand back.
  expect(await pressed).toBeNull();
  expect(view('寄信給客戶')).toMatchObject({ running: false, hasRun: false });
});

it('runs a renamed node by its new name, and returns the items under that name for pinning', async () => {
  const { settings, run, saveGraph, asked, endRun, giveItem, view, remembered } = await openWindow();
  settings().setDraft({ name: '讀新訂單' });
  const pressed = run();
  // A second press while the first is still being handled ends at once with null, and only one
  // start is sent.
  expect(await run()).toBeNull();
  await saveGraph('w');
  // The failed row has index 1 and comes second in the list. The pass with the highest index
  // counts, so the node is shown as succeeded with pass 2 picked.
  await endRun('success', runTurn('讀新訂單', 'success', { run_index: 2 }), runTurn('讀新訂單', 'failed'));
  expect(asked()).toEqual([expect.objectContaining({ node_name: '讀新訂單' })]);
  // The id of a pass is the node name and its index, here already with the new name.
  await giveItem('讀新訂單-2', { id: 1 });
  expect(await pressed).toMatchObject({ nodeName: '讀新訂單', itemLists: [[], [{ id: 1 }]] });
  expect(view('讀新訂單')).toMatchObject({ hasRun: true, succeeded: true, error: '', picked: '2' });
  expect(remembered).toEqual(['success']);
});

it('shows the results in a workflow that the site was still creating when the button was pressed', async () => {
  const { editor, settings, run, saveGraph, nextStart, giveItem, view } = await openWindow();
  // An id that can be used before the site has created the workflow.
  const id = earlyIds.take();
  editor().openNew(newWorkflowRecord(id, '新的'));
  editor().graph.getState().edit(GRAPH);
  settings().open('讀訂單');
  const pressed = run();
  // From here on the early id stands for `made-workflow`, and both the save and the view have to
  // use that one.
  await earlyIds.create(id, async () => 'made-workflow');
  await saveGraph('made-workflow');
  const ended = workflowRun('success', { nodes: [runTurn('讀訂單', 'success')] });
  await (await nextStart('/run-node')).answer({ data: ended });
  await giveItem('讀訂單-1', { id: 1 });
  await pressed;
  expect(view('讀訂單', 'made-workflow')).toMatchObject({ hasRun: true, outputItemLists: [[], [{ id: 1 }]] });
});

it('says why the node did not run, also if its window was closed meanwhile', async () => {
  const { settings, run, nextStart, answerRead, editor } = await openWindow();
  const pressed = run();
  await answerRead('w');
  // Taken before the node is closed, so that the refusal arrives when no window is left to show
  // it.
  const request = await nextStart('/run-node');
  settings().close();
  await request.fail(new HttpError(422, '', { message: '點數不足。' }));
  await pressed;
  expect(editor().error).toBe('點數不足。');
});

it('says why the node did not run', async () => {
  const { settings, run, next, nextStart, answerRead, view } = await openWindow();
  const refused = run();
  await answerRead('w');
  await (await nextStart('/run-node')).fail(new HttpError(422, '', { message: '次數用完了。' }));
  await refused;
  expect(view().error).toBe('次數用完了。');

  settings().setValue('code', 'return 1');
  const unsaved = run();
  await answerRead('w');
  // The save is refused, so no start follows. The message joins the reason of the site with a
  // sentence saying that the node was not run.
  await (await next('PUT', '/workflows/w/graph')).fail(new HttpError(422, '', { message: '太大了。' }));
  await unsaved;
  expect(view().error).toBe('太大了。沒有存檔成功，所以這個節點沒有執行。先把存檔的問題修好再試一次。');
});

it('if a newer graph of another window closes the node, the canvas says why nothing was run', async () => {
  const { settings, run, next, editor } = await openWindow();
  const pressed = run();
  // Still contains 讀訂單, but loading a graph closes the open node whatever it contains.
  const newer = { id: 'w', name: 'w', is_active: false, may_edit: true, graph: { nodes: [GRAPH.nodes[0]] } };
  await (await next('GET', '/workflows/w')).answer({ data: newer });
  expect({ pressed: await pressed, openName: settings().openName, error: editor().error }).toEqual({
    pressed: null,
    openName: null,
    error: RUN_OTHER_GRAPH,
  });
});

it('does not show the run of one workflow for its copy', async () => {
  const { open, settings, run, answerRead, nextStart, view, store } = await openWindow();
  const pressed = run();
  await answerRead('w');
  const start = await nextStart('/run-node');
  // The copy has a node with the same name, so the name alone cannot tell whose run it is. The
  // answer to the start comes only after the switch.
  await open('copy');
  store().forget();
  settings().open('讀訂單');
  await start.answer({ data: workflowRun('success', { nodes: [runTurn('讀訂單', 'success')] }) });
  expect([await pressed, view('讀訂單', 'copy').hasRun]).toEqual([null, false]);
});

it('waits for work in the background, and reports how it ended', async () => {
  const { run, endRun, next, room, view, store } = await openWindow();
  // Leaves a run waiting in the background. The promise is returned inside an object, because an
  // async function that returned it directly would wait for it to settle.
  const park = async () => {
    const pressed = run();
    await endRun('waiting');
    expect(view()).toMatchObject({ running: true, waiting: true });
    return { pressed, read: await next('GET', '/runs/r') };
  };
  const stopped = await park();
  // Still waiting after the first read, so the end has to be learnt from the socket.
  await stopped.read.answer({ data: workflowRun('waiting') });
  room.send('r', '.run.finished', { run_id: 'r', status: 'cancelled' });
  // The message already carries a status, but the run is read again before the result is reported.
  await (await next('GET', '/runs/r')).answer({ data: workflowRun('cancelled') });
  expect(await stopped.pressed).toBeNull();
  expect(view()).toMatchObject({ running: false, waiting: false, error: RUN_STOPPED });

  const lost = await park();
  // A run that the site no longer finds ends the waiting with its own message instead of leaving
  // the button busy.
  await lost.read.fail(new HttpError(404, ''));
  expect([await lost.pressed, view().error]).toEqual([null, RUN_LOST]);

  const shut = await park();
  store().forget();
  // Forgetting settles the promise without an error and leaves the socket channel.
  expect([await shut.pressed, view().error, room.joined()]).toEqual([null, '', []]);
});

it('a run that was stopped or did not reach the node never counts as successful', async () => {
  const { run, endRun, view } = await openWindow();
  const errorOf = async (status: string, row: RunNodeRow) => {
    const pressed = run();
    await endRun(status, row);
    expect(await pressed).toBeNull();
    return view().error;
  };
  expect(await errorOf('cancelled', runTurn('讀訂單', 'cancelled'))).toBe(RUN_STOPPED);
  // The run itself succeeded, but it has no row for 讀訂單, so this counts as not reached.
  expect(await errorOf('success', runTurn('寄信給客戶', 'success'))).toBe(NOT_REACHED);
});

it('shows only the pass that was chosen last, and returns the newest one for pinning', async () => {
  const { run, endRun, giveItem, next, view, store } = await openWindow();
  const pressed = run();
  await endRun('success', ...[1, 2].map((index) => runTurn('讀訂單', 'success', { run_index: index })));
  await expect.poll(() => view().hasRun).toBe(true);
  // Picked while the newest pass is still being read, so two reads are open: pass 2 for the
  // returned items and pass 1 for the window.
  store().pick('1');
  await giveItem('讀訂單-1', '舊');
  await giveItem('讀訂單-2', '新');
  expect(await pressed).toMatchObject({ itemLists: [[], ['新']] });
  expect(view()).toMatchObject({ picked: '1', outputItemLists: [[], ['舊']] });

  // Picking a pass reads it again, even if its items were read before.
  store().pick('2');
  expect(view().itemsRead).toBe('reading');
  store().pick('1');
  store().pick('2');
  // Three reads are open now, two for pass 2 and one for pass 1. The one for pass 1 is answered
  // last and must not replace the items of pass 2, which was picked last.
  await giveItem('讀訂單-2', '又讀');
  await giveItem('讀訂單-2', '又讀');
  await giveItem('讀訂單-1', '舊');
  expect(view()).toMatchObject({ picked: '2', outputItemLists: [[], ['又讀']], itemsRead: 'read' });

  store().pick('1');
  // A failed read keeps the pick and reports the failure, so the items of pass 2 are not taken for
  // those of pass 1.
  await (await next('GET', '/nodes/讀訂單-1')).fail(new HttpError(502, ''));
  expect(view()).toMatchObject({ picked: '1', itemsRead: 'failed' });
});
