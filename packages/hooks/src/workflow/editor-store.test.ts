/*
 * Tests the editor store against a simulated site, whose tables can be changed directly and whose
 * requests can be held, refused or robbed of their response. Most tests open a workflow, move a
 * node to make the graph dirty, and then compare three things: the store, the graph on the screen
 * and the saved record. A second store on the same site plays another window or a later visit.
 * Held requests fix the order of events, so `arrived()` has to be awaited before the step that
 * should overlap, and `release()` has to come before the held promise is awaited.
 */
import { earlyIds } from '@velmora/core/http/early-ids';
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { LongNumber, parseExactJson, printExactJson } from '@velmora/core/json/long-number';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { RUN_OTHER_GRAPH } from '@velmora/core/workflow/run/run-words';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { newWorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, it, onTestFinished, vi } from 'vitest';
import {
  createEditorStore,
  NOT_FOUND,
  NOT_OPENED,
  RUN_OVER_SAVED_ELSEWHERE,
  SAVED_ELSEWHERE,
  WORKFLOW_GONE,
} from './editor-store';

/**
 * Nodes start at [0, 0], so a move to another position is an edit, and a move back to [0, 0]
 * undoes it.
 */
const graphOf = (...names: string[]): WorkflowGraph => ({
  nodes: names.map((name) => ({ id: `id-${name}`, name, type: 'manualTrigger', position: [0, 0] })),
});

async function openEditor() {
  const { site, http } = await openSite();
  for (const id of ['a', 'b', 'made-workflow'])
    site.tables.workflows.put({
      id,
      ownerId: 'lin',
      name: id,
      isActive: false,
      deletedAt: null,
      graph: graphOf(id),
    });
  const onWorkflow = vi.fn();
  // An object rather than a plain value, so that a test can hide the app after the store was
  // created.
  const app = { isShown: true };
  const store = createEditorStore({ http, onWorkflow, isShown: () => app.isShown });
  // Reads the state anew on each call, because the store replaces its state object with every
  // change.
  const now = () => store.getState();
  return {
    site,
    http,
    now,
    app,
    onWorkflow,
    // The second store has its own graph and its own memory of what it has seen, but shares the
    // queue of writes, which belongs to the module.
    openAnother: () => createEditorStore({ http, onWorkflow }),
    graph: () => now().graph.getState(),
    namesOnScreen: () =>
      now()
        .graph.getState()
        .graph.nodes.map(({ name }) => name),
    savedPosition: (id: string) => site.tables.workflows.get(id)?.graph?.nodes[0]?.position,
  };
}

it('shows the workflow that was opened last, whichever response comes last', async () => {
  const { site, now, namesOnScreen, onWorkflow } = await openEditor();
  const late = site.hold({ path: '/workflow/api/workflows/a' });
  // Not awaited, because its response has to arrive after "b" is open.
  const first = now().open('a');
  await late.arrived();
  await now().open('b');
  late.release();
  await first;
  expect([now().workflow?.id, namesOnScreen()]).toEqual(['b', ['b']]);
  // The late response for "a" is dropped before `onWorkflow` is called, so the one call is for
  // "b".
  expect(onWorkflow).toHaveBeenCalledOnce();

  const closed = site.hold({ path: '/workflow/api/workflows/a' });
  const second = now().open('a');
  await closed.arrived();
  // A null address closes the editor. That also counts as a newer opening, so the held response is
  // ignored and cannot bring "a" back.
  now().followAddress(null);
  closed.release();
  await second;
  expect(now()).toMatchObject({ workflow: null, loading: false, error: '' });
  expect(namesOnScreen()).toEqual([]);
});

it('opens a new workflow again under the id of the site, if it was left before it had one', async () => {
  const { site, now, namesOnScreen } = await openEditor();
  const early = earlyIds.take();
  now().openNew(newWorkflowRecord(early, '新的'));
  // A placeholder until the promise below hands over its `resolve`. Calling `create` later plays
  // the moment when the site returns the real id.
  let create = (_id: string) => {};
  const created = earlyIds.create(early, () => new Promise((resolve) => (create = resolve)));
  // Leaves the new workflow before it has an id, so its creation no longer updates the screen by
  // itself.
  await now().open('b');

  const held = site.hold({ path: '/workflow/api/workflows/made-workflow' });
  // Opened by the early id, but the read goes to the address of the id that the site gave.
  // `openId` then changes to that id too.
  const opened = now().open(early);
  create('made-workflow');
  await created;
  await held.arrived();
  // The previous workflow stays on the screen until this one is read.
  expect(now()).toMatchObject({ loading: true, workflow: { id: 'b', name: 'b' } });
  held.release();
  await opened;
  expect(now()).toMatchObject({ loading: false, openId: 'made-workflow', workflow: { id: 'made-workflow' } });
  expect(namesOnScreen()).toEqual(['made-workflow']);
});

it('names the workflow in a refusal that arrives while the next one is being read, or in another app', async () => {
  const { site, now, app, graph } = await openEditor();
  const told: (string | undefined)[] = [];
  onTestFinished(pageUnsavedWork.onLostWords((_words, refusal) => told.push(refusal)));
  await now().open('a');
  // Without an edit, `save` would succeed without sending anything, and there would be no refusal
  // to report.
  graph().move('a', [16, 0]);
  // There is no `times`, so the refusal lasts for the whole test and meets the switch as well as
  // the save.
  site.disturb({ method: 'PUT', answer: { status: 422, body: { message: '少了觸發節點。' } } });
  const read = site.hold({ path: '/workflow/api/workflows/b' });
  const opened = now().open('b');
  await read.arrived();
  // While "b" is read, `workflow` is still "a", so both actions apply to "a". Their errors must
  // not end up on the page of "b", so they go to the toast with the name of "a".
  await now().toggleActive();
  await now().save();
  // `splice(0)` also empties the list, so the last check of this test sees just the words that
  // came after it.
  expect([told.splice(0), now().error]).toEqual([['「a」：少了觸發節點。', '「a」：少了觸發節點。'], '']);
  read.release();
  await opened;
  expect(now()).toMatchObject({ workflow: { id: 'b' }, error: '' });

  // "b" is open and loaded now, but the app is hidden, so the refusal goes to the toast again.
  app.isShown = false;
  await now().toggleActive();
  expect(told).toEqual(['「b」：少了觸發節點。']);
});

it('shows what was still being saved when the person left the app and returned', async () => {
  const { site, now, openAnother } = await openEditor();
  await now().open('a');
  const held = site.hold({ method: 'PATCH', path: '/workflow/api/workflows/a' });
  const renamed = now().rename('新的名稱');
  await held.arrived();
  // This store never saw the rename. It waits for it because reads go through the same queue as
  // the writes of that workflow.
  const nextVisit = openAnother().getState;
  const opened = nextVisit().open('a');
  // A read that does not wait for the save has its response by then.
  await now().open('b');
  held.release();
  await Promise.all([renamed, opened]);
  expect(nextVisit().workflow?.name).toBe('新的名稱');
});

it('reports a workflow that cannot be opened, and reads the same address only once', async () => {
  const { site, now, namesOnScreen } = await openEditor();
  await now().open('a');
  // A 503 says nothing about the workflow, so the words ask for another try. A 403 or 404 leads to
  // `NOT_FOUND` instead.
  site.disturb({ path: '/workflow/api/workflows/*', answer: { status: 503 }, times: 1 });
  now().followAddress('../a');
  // `followAddress` does not return the promise of the opening, so the test has to poll for its
  // end.
  await expect.poll(() => now().error).toBe(NOT_OPENED);
  now().followAddress('gone');
  await expect.poll(() => now().error).toBe(NOT_FOUND);
  // `openId` is still "gone" after the failure, so the same address is not read again. Otherwise
  // each repeat of the address would send another request.
  now().followAddress('gone');
  expect(now()).toMatchObject({ workflow: null, loading: false });
  expect(namesOnScreen()).toEqual([]);
  // The slash in "../a" is encoded, so the id stays one part of the path and cannot lead to
  // another address.
  expect(site.askedFor(workflowEndpoints.read).map(({ path }) => path)).toEqual(
    ['a', '..%2Fa', 'gone'].map((part) => `/workflow/api/workflows/${part}`),
  );
});

it('keeps edits made during a save as unsaved, and sends them with the next one', async () => {
  const { site, now, graph, savedPosition } = await openEditor();
  expect(await now().save()).toBe(false);
  await now().open('a');
  // A clean graph counts as saved without a request, which is why just two requests are counted at
  // the end.
  expect(await now().save()).toBe(true);

  graph().move('a', [16, 0]);
  // Held at the response: the site already has [16, 0], but the window does not know it yet.
  const held = site.hold(workflowEndpoints.saveGraph, { at: 'response' });
  const first = now().save();
  await held.arrived();
  expect(now().saving).toBe(true);
  graph().move('a', [32, 0]);
  // A run saves the graph while another save is running.
  const second = now().save();
  held.release();
  expect(await first).toBe(true);
  // The first save confirms the graph that it sent, at 16. The graph on the screen is at 32 by
  // then, so it stays dirty.
  expect(graph().isDirty).toBe(true);
  expect(await second).toBe(true);
  // The second save takes the graph when its turn comes, not when it was called, so it sends 32.
  expect([graph().isDirty, now().saving, savedPosition('a')]).toEqual([false, false, [32, 0]]);
  expect(site.askedFor(workflowEndpoints.saveGraph)).toHaveLength(2);
});

it('does not change the next workflow when a save of the previous one ends', async () => {
  const { site, now, graph, namesOnScreen, onWorkflow } = await openEditor();
  await now().open('a');
  graph().move('a', [16, 0]);
  const held = site.hold(workflowEndpoints.saveGraph);
  const save = now().save();
  await held.arrived();
  await now().open('b');
  graph().move('b', [16, 0]);
  held.release();
  // The save of "a" did succeed, so it returns true and `onWorkflow` gets the record. Marking the
  // graph as saved is skipped, because it would make the edit in "b" look saved.
  expect(await save).toBe(true);
  expect([now().workflow?.id, namesOnScreen(), graph().isDirty]).toEqual(['b', ['b'], true]);
  expect(onWorkflow).toHaveBeenLastCalledWith(expect.objectContaining({ id: 'a' }));
});

it('reads a workflow only after its running saves have ended', async () => {
  const { site, now, graph } = await openEditor();
  await now().open('a');
  graph().move('a', [16, 0]);
  const held = site.hold(workflowEndpoints.saveGraph);
  const save = now().save();
  await held.arrived();
  await now().open('b');
  // This read waits behind the held save of "a". A read sent at once could return the graph at [0,
  // 0], and the edit would seem lost.
  const back = now().open('a');
  held.release();
  await Promise.all([save, back]);
  expect(graph()).toMatchObject({ isDirty: false, graph: { nodes: [{ position: [16, 0] }] } });
});

it('saves a graph that was not written by this program without changing anything but the edit', async () => {
  const { site, now, graph } = await openEditor();
  // Names such as "__proto__" and "constructor" would break lookups in plain objects. The unknown
  // keys, the null and the lists in place of records have to survive as they are.
  const text = (x: number) => `{
    "meta": { "constructor": 1 },
    "nodes": [
      { "color": "red", "id": "1", "name": "__proto__", "type": "unheard", "position": [${x}, 7], "parameters": [] },
      { "id": "2", "name": "constructor", "type": "manualTrigger", "position": [0, 0, 0], "parameters": { "b": 1, "a": null } }
    ],
    "connections": {
      "__proto__": { "main": [null, [{ "node": "constructor", "type": "main", "index": 0, "by": "hand" }]], "ai": [] }
    },
    "pinData": { "__proto__": [{ "json": { "__proto__": 1 } }] },
    "settings": []
  }`;
  site.tables.workflows.patch('a', { graph: JSON.parse(text(5)) as WorkflowGraph });
  await now().open('a');
  // Opening alone must not make the graph dirty. The connection refers to nodes by name, while the
  // edge uses their ids.
  expect(graph()).toMatchObject({ isDirty: false, edges: [{ source: '1', target: '2' }] });
  graph().move('__proto__', [31, 7]);
  expect(await now().save()).toBe(true);
  // The move to [31, 7] lands on the nearest multiples of 16, which are [32, 0]. The expected text
  // is the original with just this position changed.
  const expected = JSON.stringify(JSON.parse(text(32))).replace('[32,7]', '[32,0]');
  // Compared as text, because this also catches a changed order of keys.
  expect(JSON.stringify(site.tables.workflows.get('a')?.graph)).toBe(expected);
});

it('reads the workflow again without changing the graph, and ignores responses older than a write', async () => {
  const { site, now, graph } = await openEditor();
  await now().open('a');
  graph().move('a', [16, 0]);
  // This response was made before the rename and still has the old name.
  const old = site.hold(workflowEndpoints.read, { at: 'response' });
  const refresh = now().refresh();
  await old.arrived();
  // The rename raises the count of writes, so the running refresh discards its response and reads
  // again.
  await now().rename('新名稱');
  old.release();
  await refresh;
  expect(now().workflow?.name).toBe('新名稱');
  expect(graph()).toMatchObject({ isDirty: true, graph: { nodes: [{ position: [16, 0] }] } });
});

it('does not run a graph that another window has saved, but shows it', async () => {
  const { site, now, graph, openAnother, savedPosition } = await openEditor();
  await now().open('a');
  const other = openAnother();
  await other.getState().open('a');
  const saveElsewhere = async (x: number) => {
    other.getState().graph.getState().move('a', [x, 0]);
    expect(await other.getState().save()).toBe(true);
  };
  // Nothing is dirty, but a run still reads the workflow, because the site runs its own copy.
  expect(await now().save('run')).toBe(true);
  await saveElsewhere(48);
  // The window has seen [0, 0], while the site has [48, 0]. Nothing is unsaved, so the newer graph
  // is shown and the run is refused.
  expect(await now().save('run')).toBe(false);
  expect(now().error).toBe(RUN_OTHER_GRAPH);
  expect(graph()).toMatchObject({ isDirty: false, graph: { nodes: [{ position: [48, 0] }] } });
  // The graph at 48 is on the screen now, so the same action may run it.
  expect(await now().save('run')).toBe(true);

  await saveElsewhere(64);
  graph().move('a', [16, 0]);
  // The edit at 16 is unsaved, so the refresh does not replace it with the graph at 64.
  await now().refresh();
  expect(graph()).toMatchObject({ isDirty: true, graph: { nodes: [{ position: [16, 0] }] } });
  expect(await now().save()).toBe(false);
  // The person was warned about the graph of the other window and undoes their own edit. They have still not seen that
  // graph, so it must not run.
  graph().move('a', [48, 0]);
  // Moving back to 48 makes the graph clean, so this run saves nothing and compares the site with
  // what was seen. The warning for the save does not count as having seen 64.
  expect(await now().save('run')).toBe(false);
  expect(graph()).toMatchObject({ isDirty: false, graph: { nodes: [{ position: [64, 0] }] } });
  // Both writes came from the other window. The refused save did not send its graph.
  expect([site.askedFor(workflowEndpoints.saveGraph).length, savedPosition('a')]).toEqual([2, [64, 0]]);
});

it('runs what is saved if the site cannot say whether there is something newer', async () => {
  const { site, now } = await openEditor();
  await now().open('a');
  // One failed read is no evidence of a newer graph, so it must not block the run.
  site.disturb({ path: workflowEndpoints.read.path, answer: { status: 500 }, times: 1 });
  expect([await now().save('run'), now().error]).toEqual([true, '']);
});

it('recognises its own graph on a site that writes an empty record as an empty list', async () => {
  const { site, now, graph, savedPosition } = await openEditor();
  // The number is larger than 2^53, so a plain JavaScript number would lose its last digits.
  // `options` is the empty record that the site will write as a list.
  const parameters = { order: new LongNumber('4000123412341234567'), options: {} };
  site.tables.workflows.patch('a', {
    graph: { nodes: [{ ...graphOf('a').nodes[0]!, parameters }], connections: {} },
  });
  await now().open('a');
  graph().move('a', [16, 0]);
  // Rewrites the saved graph as a side effect, turning `{}` into `[]`, and picks the PUT as the
  // request that loses its response.
  const picks = (method: string) => {
    const saved = site.tables.workflows.get('a')!.graph!;
    const written = printExactJson(saved)!.replaceAll('{}', '[]');
    site.tables.workflows.patch('a', { graph: parseExactJson(written) as WorkflowGraph });
    return method === 'PUT';
  };
  site.disturb({ loseResponse: true, times: 1, picks });
  // The response is lost, so the store has to recognise its graph on the site. If `[]` and `{}`
  // counted as different, this would be reported as a save from elsewhere.
  expect([await now().save(), now().error, savedPosition('a')]).toEqual([true, '', [16, 0]]);
  expect([await now().save('run'), now().error]).toEqual([true, '']);
});

it('does not overwrite what another window has saved while the connection was lost, until the person saves again', async () => {
  const { site, now, graph, savedPosition } = await openEditor();
  await now().open('a');
  for (const [x, trouble] of [
    [16, { cut: true }],
    [32, { loseResponse: true }],
  ] as const) {
    graph().move('a', [x, 0]);
    let saves = 0;
    const picks = (method: string) => {
      // Just the first PUT of each round is disturbed, so the later save can get through.
      if (method === 'PUT') return ++saves === 1;
      // Another window saves before the next try.
      if (saves === 1) site.tables.workflows.patch('a', { graph: graphOf('a', '別人的') });
      return false;
    };
    const end = site.disturb({ ...trouble, picks });
    expect([await now().save(), now().error, graph().isDirty]).toEqual([false, SAVED_ELSEWHERE, true]);
    // Two nodes show that the graph of the other window is still there after the first save.
    expect(site.tables.workflows.get('a')?.graph?.nodes).toHaveLength(2);
    // The warning has put that graph on the list for saves, so repeating the save may overwrite
    // it.
    expect([await now().save(), savedPosition('a')]).toEqual([true, [x, 0]]);
    end();
  }
});

it('saves and runs a workflow whose nodes had no ids, and calls it saved elsewhere only if it was', async () => {
  const { site, now, graph, savedPosition } = await openEditor();
  // Takes the id out of the node. The type requires one, hence the cast further down.
  const { id: _id, ...node } = graphOf('a').nodes[0]!;
  for (const purpose of ['save', 'run'] as const) {
    site.tables.workflows.patch('a', { graph: { nodes: [node] } as unknown as WorkflowGraph });
    await now().open('a');
    graph().move('a', [16, 0]);
    expect([await now().save(purpose), now().error, savedPosition('a')]).toEqual([true, '', [16, 0]]);
  }

  graph().move('a', [32, 0]);
  // A 409 can have other reasons than a newer graph. Nothing newer was saved here, so the words of
  // the site are shown.
  site.disturb({ method: 'PUT', answer: { status: 409, body: { message: '正在執行，不能存。' } }, times: 1 });
  expect([await now().save(), now().error]).toEqual([false, '正在執行，不能存。']);
});

it('keeps the unsaved graph if the site refuses it or its response is lost', async () => {
  const { site, now, graph, savedPosition } = await openEditor();
  await now().open('a');
  graph().move('a', [16, 0]);
  site.disturb({ method: 'PUT', answer: { status: 422, body: { message: '連線壞了。' } }, times: 1 });
  expect(await now().save()).toBe(false);
  expect([now().error, graph().isDirty]).toEqual(['連線壞了。', true]);
  graph().move('a', [32, 0]);
  // After a 422 the error is about the graph itself, so the next edit removes it, while the graph
  // stays unsaved.
  expect([now().error, graph().isDirty]).toEqual(['', true]);

  const end = site.disturb({ method: 'PUT', loseResponse: true });
  expect(await now().save()).toBe(false);
  end();
  expect([now().error, graph().isDirty]).toEqual([NO_RESPONSE_WORDS, true]);
  // The site may already have the graph at 32 from the attempt without a response. It equals the
  // one being sent, so no warning appears.
  expect(await now().save()).toBe(true);
  expect([now().error, savedPosition('a')]).toEqual(['', [32, 0]]);
});

it('still has to save a graph whose edit was undone during its save, or after the response was lost', async () => {
  const { site, now, graph, savedPosition } = await openEditor();
  await now().open('a');
  const undo = () => graph().move('a', [0, 0]);
  graph().move('a', [16, 0]);
  const end = site.disturb({ method: 'PUT', loseResponse: true });
  expect(await now().save()).toBe(false);
  end();
  undo();
  // The screen is back at [0, 0], but the site took [16, 0] before the response was lost. If the
  // undo made the graph clean, the site would keep the wrong one.
  expect([graph().isDirty, savedPosition('a')]).toEqual([true, [16, 0]]);
  expect(await now().save()).toBe(true);
  expect([graph().isDirty, savedPosition('a')]).toEqual([false, [0, 0]]);

  graph().move('a', [16, 0]);
  site.disturb({ method: 'PUT', answer: { status: 422, body: {} }, times: 1 });
  const held = site.hold(workflowEndpoints.saveGraph);
  const refused = now().save();
  await held.arrived();
  undo();
  // While the request is under way, the site may still accept 16, so the undone graph counts as
  // unsaved.
  expect(graph().isDirty).toBe(true);
  held.release();
  expect(await refused).toBe(false);
  // The 422 proves that nothing was saved, so [0, 0] matches the site again and no further save is
  // needed.
  expect([graph().isDirty, savedPosition('a')]).toEqual([false, [0, 0]]);
});

it('reports a graph that another window saved before overwriting it, but not one that this window saved', async () => {
  const { site, now, graph, savedPosition, openAnother } = await openEditor();
  await now().open('a');
  const other = openAnother();
  await other.getState().open('a');
  other.getState().graph.getState().move('a', [48, 0]);
  expect(await other.getState().save()).toBe(true);

  graph().move('a', [16, 0]);
  expect(await now().save()).toBe(false);
  expect([now().error, graph().isDirty, savedPosition('a')]).toEqual([SAVED_ELSEWHERE, true, [48, 0]]);
  // The warning was shown for a save, so a run must show it again.
  expect(await now().save('run')).toBe(false);
  // Warnings are kept separately for saves and runs, so the first run is refused although a save
  // was already warned.
  expect([now().error, savedPosition('a')]).toEqual([RUN_OVER_SAVED_ELSEWHERE, [48, 0]]);
  const end = site.disturb({ method: 'PUT', loseResponse: true });
  // This save may overwrite 48 after its own warning. The site stores 16, but the window gets no
  // response.
  expect(await now().save()).toBe(false);
  end();
  expect([now().error, savedPosition('a')]).toEqual([NO_RESPONSE_WORDS, [16, 0]]);
  graph().move('a', [32, 0]);
  // The site now has 16, which this window remembers as possibly saved. It is therefore not taken
  // for the work of another window.
  expect(await now().save()).toBe(true);
  expect([now().error, savedPosition('a')]).toEqual(['', [32, 0]]);

  site.tables.workflows.patch('a', { deletedAt: site.time() });
  graph().move('a', [64, 0]);
  expect(await now().save()).toBe(false);
  // The graph stays dirty, so the nodes are still there to be copied into another workflow.
  expect([now().error, graph().isDirty]).toEqual([WORKFLOW_GONE, true]);
});

it('renames, activates and deactivates the workflow, in the order of the requests', async () => {
  const { site, now } = await openEditor();
  await now().open('a');
  const held = site.hold(workflowEndpoints.change, { at: 'response' });
  const rename = now().rename('  新名稱 ');
  await held.arrived();
  // The toggle waits in the queue until the rename has its response. Each response holds the whole
  // workflow, so an older one arriving last would undo the other change on the screen.
  const toggle = now().toggleActive();
  held.release();
  await Promise.all([rename, toggle]);
  expect(now().workflow).toMatchObject({ name: '新名稱', is_active: true });

  // No response arrives, so the site is asked whether the workflow was switched off.
  site.disturb({ path: workflowEndpoints.switchActive.path, loseResponse: true, times: 2 });
  await now().toggleActive();
  expect([now().error, now().workflow?.is_active]).toEqual(['', false]);
  await now().toggleActive();
  expect([now().error, now().workflow?.is_active]).toEqual(['', true]);

  // Once trimmed, the first name equals the current one and the second is empty, so neither is
  // sent.
  await now().rename('新名稱 ');
  await now().rename(' ');
  expect(site.askedFor(workflowEndpoints.change)).toHaveLength(1);
  site.disturb({ method: 'PUT', answer: { status: 403, body: { message: '不能切換。' } }, times: 1 });
  await now().toggleActive();
  // The switch changes on the screen when the site has accepted it, so a refusal leaves it as it
  // was.
  expect(now()).toMatchObject({ error: '不能切換。', workflow: { is_active: true } });
  await now().rename('更新的名稱');
  expect(now()).toMatchObject({ error: '', workflow: { name: '更新的名稱' } });

  // The second name equals the one still shown, but the first rename is running. If it were
  // skipped as unchanged, the workflow would end up as "試試看".
  await Promise.all([now().rename('試試看'), now().rename('更新的名稱')]);
  expect([now().workflow?.name, site.tables.workflows.get('a')?.name]).toEqual(['更新的名稱', '更新的名稱']);
});

it('draws the cards again once the node types are read', async () => {
  const { site, now, graph } = await openEditor();
  await now().open('a');
  expect(graph().nodes[0]?.type).toBe('unknown');
  // Both calls share one promise, so the node types are requested once.
  expect(await Promise.all([now().nodeTypesRead(), now().nodeTypesRead()])).toEqual([true, true]);
  expect(graph().nodes[0]?.type).toBe('trigger');
  expect(now().typeOf('manualTrigger')?.label).toBe('手動觸發');
  expect(site.askedFor(workflowEndpoints.nodeTypes)).toHaveLength(1);
});
