/*
 * Checks workflow runs through the HTTP requests that the pages use, and looks into the tables of
 * the site where the order of storing or a restart matters. `open` creates a new site with one
 * workflow, `w`, and returns helpers bound to it. Starting a run does not wait for its end, so its
 * result goes through `ended` before turns or outputs are compared. The graphs are built with
 * `node` and `to`, and `SHOP` is the one that several tests vary.
 */
import { call } from '@velmora/core/http/endpoint';
import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { renameNode } from '@velmora/core/workflow/graph/rename-node';
import { previewNode, readNodeInput } from '@velmora/core/workflow/node-form/node-form-requests';
import { RUN_EVENTS } from '@velmora/core/workflow/run/run-channel';
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import {
  cancelRun,
  readNodeOutput,
  readRun,
  readRunNode,
  retryRun,
  runNode,
  startRun,
} from '@velmora/core/workflow/run/run-requests';
import { isRunGoing } from '@velmora/core/workflow/run/run-status';
import { projectSettingsEndpoints } from '@velmora/core/workflow/settings/project-settings-endpoints';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { SEEDED_PROJECTS } from '../../people/seeded-projects';

/**
 * The id equals the first name, and a later rename changes only the name. The retry test depends
 * on this to tell nodes apart. `settings` comes last, so it can replace any of the defaults.
 */
const node = (name: string, type: string, parameters = {}, settings: Partial<GraphNode> = {}): GraphNode => ({
  id: name,
  name,
  type,
  position: [0, 0],
  parameters,
  ...settings,
});
/**
 * Builds the targets of one output, each at input 0. A connection to another input has to be
 * written out, as the merge test does.
 */
const to = (...names: string[]) => names.map((name) => ({ node: name, type: 'main', index: 0 }));

/**
 * The prices lie on both sides of the 100 in `SHOP`, so each branch of the IF gets exactly one
 * book.
 */
const books = `return [{ title: '海邊的書', price: 320 }, { title: '山中信', price: 90 }]`;

/** A trigger, two books, and an IF that sends the dear one to 貴 and the cheap one to 便宜. */
const SHOP: WorkflowGraph = {
  nodes: [
    node('開始', 'manualTrigger'),
    node('取書', 'code', { code: books }),
    node('貴嗎', 'if', { value: '={{ $json.price }}', operator: 'greater', other: '100' }),
    node('貴', 'setFields', { fields: { 標籤: "={{ $('取書').item.json.title }}！" }, keepOthers: false }),
    node('便宜', 'setFields', { fields: [{ name: 'price', value: '={{ $json.price * 2 }}' }] }),
  ],
  connections: {
    開始: { main: [to('取書')] },
    取書: { main: [to('貴嗎', '不在')] },
    貴嗎: { main: [to('貴'), to('便宜')] },
  },
};

async function open(graph: WorkflowGraph = SHOP) {
  const workflow = { id: 'w', ownerId: 'lin', name: '書店', isActive: false, graph, deletedAt: null };
  const { site, http } = await openSite({ data: { workflows: [workflow] } });
  const ended = async ({ id }: WorkflowRun) => {
    // Polling has a time limit, so a run that never ends fails the test instead of blocking it.
    await expect.poll(async () => isRunGoing(await readRun(http, id))).toBe(false);
    return readRun(http, id);
  };
  // Gives one list for each output, with the plain values of the items and no `json` around them.
  const outputOf = async (name: string) => (await readNodeOutput(http, 'w', name)).lines;
  return { site, http, ended, outputOf };
}

const turns = ({ nodes = [] }: WorkflowRun) => nodes.map(({ node_name, status }) => [node_name, status]);

test('items flow along the connections, and the end of a run is stored before it is announced', async () => {
  const { site, http, ended, outputOf } = await open();
  const told: unknown[] = [];
  const { broadcast } = site.live;
  site.live.broadcast = (channel, event, data) => {
    const [run] = site.tables.workflowRuns.all();
    // Reads the stored run at the moment of the broadcast. If the event were sent before the row
    // was updated, the status or `finishedAt` recorded here would still be the old one.
    told.push(event === RUN_EVENTS.finished ? [event, run!.status, run!.finishedAt !== null] : event);
    broadcast(channel, event, data);
  };

  const run = await ended(await startRun(http, 'w', '開始'));
  expect(run).toMatchObject({ status: 'success', error: null, mode: 'manual', trigger_node: '開始' });
  // The target 不在 is not a node of the graph, so its connection must neither add a turn nor stop
  // the run.
  expect(turns(run)).toEqual(['開始', '取書', '貴嗎', '貴', '便宜'].map((name) => [name, 'success']));
  // 貴 gets its title through `$('取書').item`, so the item must still lead back to its book after
  // passing the IF.
  expect(await outputOf('貴')).toEqual([[{ 標籤: '海邊的書！' }]]);
  // The price is 90 * 2 = 180. The title stays, because this node does not set `keepOthers` to
  // false.
  expect(await outputOf('便宜')).toEqual([[{ title: '山中信', price: 180 }]]);
  expect([told[0], told.at(-1)]).toEqual([RUN_EVENTS.started, [RUN_EVENTS.finished, 'success', true]]);

  const { id } = run.nodes!.find(({ node_name }) => node_name === '貴嗎')!;
  const { input_items, output_items } = await readRunNode(http, run.id, id);
  expect([input_items.length, output_items.map(({ line }) => line)]).toEqual([2, [0, 1]]);
});

test('a whole run uses pinned items, and a disabled node passes its input on', async () => {
  // The pin of 貴嗎 has nothing on its first output, so 貴 gets no turn. 假的 on the second output
  // shows that the pin is used instead of comparing the pinned price of 5.
  const pinData = { 取書: [{ json: { title: '釘', price: 5 } }], 貴嗎: [[], [{ json: { title: '假的' } }]] };
  const nodes = SHOP.nodes.map((each) => (each.name === '便宜' ? { ...each, disabled: true } : each));
  const { http, ended, outputOf } = await open({ ...SHOP, nodes, pinData });
  expect(turns(await ended(await startRun(http, 'w', '開始')))).toEqual([
    ['開始', 'success'],
    ['取書', 'success'],
    ['貴嗎', 'success'],
    ['便宜', 'skipped'],
  ]);
  expect(await outputOf('便宜')).toEqual([[{ title: '假的' }]]);
});

test('one node runs alone, with the output or the pinned items of the nodes before it', async () => {
  // 取書 never runs in this test, so the input of 貴嗎 can only come from the pin. Its price of 500 is
  // above 100 and goes to 貴.
  const { http } = await open({ ...SHOP, pinData: { 取書: [{ json: { title: '釘', price: 500 } }] } });
  const run = await runNode(http, 'w', '貴嗎');
  expect([run.status, turns(run)]).toEqual(['success', [['貴嗎', 'success']]]);
  expect((await readNodeInput(http, 'w', '貴', {})).items).toEqual([{ title: '釘', price: 500 }]);

  const fields = { a: "={{ $('取書').item.json.title }}", b: '={{ nothing }}', c: 'c' };
  // The pins sent with the preview take precedence over those in the stored graph, so the title is
  // 新釘 and not 釘. The empty `item` cannot supply it.
  const asked = { node_name: '貴', fields, item: {}, pin_data: { 取書: [{ json: { title: '新釘' } }] } };
  const { values, errors } = await previewNode(http, 'w', asked);
  // An expression that fails costs only its own field: `b` gets an error, while `a` and `c` keep
  // their values.
  expect([values, Object.keys(errors)]).toEqual([{ a: '新釘', c: 'c' }, ['b']]);
});

test('an item knows from which items it was made: in a run, in a run of its node alone, and in the form', async () => {
  const title = "={{ $('取書').item.json.title }}";
  const nodes = SHOP.nodes.map((each) => {
    if (each.name !== '便宜') return each;
    return node('便宜', 'setFields', { fields: [{ name: 'title', value: title }] });
  });
  const { connections } = SHOP;
  // The disabled node stands between the IF and 便宜, so the origin of an item must also survive a
  // node that is skipped.
  const { http, ended, outputOf } = await open({
    nodes: [...nodes, node('停用', 'setFields', {}, { disabled: true })],
    connections: {
      ...connections,
      貴嗎: { main: [to('貴'), to('停用')] },
      停用: { main: [to('便宜')] },
    },
  });
  // This is the second book of 取書. Falling back to the first item would give 海邊的書 instead.
  const cheap = [[{ title: '山中信', price: 90 }]];
  await ended(await startRun(http, 'w', '開始'));
  expect(await outputOf('便宜')).toEqual(cheap);
  // Here only 便宜 runs, so the origins have to be rebuilt from the stored turns of the earlier run.
  await ended(await runNode(http, 'w', '便宜'));
  expect(await outputOf('便宜')).toEqual(cheap);
  // The form sends the bare values of the item without its origin, yet the expression must still
  // find the right book.
  const asked = { node_name: '便宜', fields: { title }, item: cheap[0]![0] };
  expect((await previewNode(http, 'w', asked)).values).toEqual({ title: '山中信' });
});

test.each<[string, Partial<GraphNode>, string, string[]]>([
  ['stops the run', {}, 'failed', []],
  ['is tried again', { retryOnFail: true, maxTries: 3 }, 'failed', []],
  ['hands its error on', { onError: 'continueRegularOutput' }, 'success', ['後']],
  ['sends its error along a separate output', { onError: 'continueErrorOutput' }, 'success', ['錯']],
])('a node that fails %s', async (_, settings, status, after) => {
  // The first output of 壞 leads to 後 and the second to 錯, so the nodes that follow show which
  // output carried the error.
  const { http, ended } = await open({
    nodes: [
      node('開始', 'manualTrigger'),
      node('壞', 'code', { code: 'throw new Error("沒有紙")' }, settings),
      node('後', 'setFields'),
      node('錯', 'setFields'),
    ],
    connections: { 開始: { main: [to('壞')] }, 壞: { main: [to('後'), to('錯')] } },
  });
  const run = await ended(await startRun(http, 'w', '開始'));
  const [, failed, ...later] = run.nodes!;
  expect([run.status, later.map(({ node_name }) => node_name)]).toEqual([status, after]);
  // The `maxTries` of 3 must give three tries. The other cases do not set it and expect one.
  expect(failed).toMatchObject({ status: 'failed', error: '沒有紙', try_count: settings.maxTries ?? 1 });
  // A run that goes on after the failure still names the node, but in `warning` instead of
  // `error`.
  expect(run.status === 'failed' ? run.error : run.warning).toContain('壞');
});

test('a node that must always have output adds an empty item to its first output only', async () => {
  // No price is greater than 9999, so both books go to the second output and the first would be
  // empty.
  const nodes = SHOP.nodes.map((each) =>
    each.name === '貴嗎'
      ? { ...each, parameters: { ...each.parameters, other: '9999' }, alwaysOutputData: true }
      : each,
  );
  const { http, ended, outputOf } = await open({ ...SHOP, nodes });
  await ended(await startRun(http, 'w', '開始'));
  // `toMatchObject` also compares the length of arrays, so the first output must hold exactly one
  // item and the second no extra one.
  expect(await outputOf('貴嗎')).toMatchObject([[{}], [{ price: 320 }, { price: 90 }]]);
});

test('an endless circle of nodes is stopped', async () => {
  // The cap allows five passes of 轉. With the turn of the trigger this makes the six turns
  // expected below, and the next pass fails the run.
  const nodes = [node('開始', 'manualTrigger'), node('轉', 'setFields', {}, { turnCap: 5 })];
  const { http, ended } = await open({
    nodes,
    connections: { 開始: { main: [to('轉')] }, 轉: { main: [to('轉')] } },
  });
  const run = await ended(await startRun(http, 'w', '開始'));
  expect([run.status, run.nodes!.length]).toEqual(['failed', 6]);
});

test.each([
  ['it would wait', node('做', 'wait', { seconds: '={{ 3600 }}' })],
  [
    'its node fails',
    node('做', 'code', { code: 'throw 1' }, { retryOnFail: true, maxTries: 2, waitBetweenTries: 300 }),
  ],
])('a run that is cancelled just before %s ends as cancelled', async (_, work) => {
  const { http, ended } = await open({
    nodes: [node('開始', 'manualTrigger'), work],
    connections: { 開始: { main: [to('做')] } },
  });
  const run = await startRun(http, 'w', '開始');
  // Sent straight after the start, without waiting for 做 to be reached. Neither the hour of
  // waiting nor the error of the node may replace the status `cancelled`.
  await cancelRun(http, run.id);
  expect((await ended(run)).status).toBe('cancelled');
});

test('a waiting run can be cancelled, and ends as failed when the site starts anew', async () => {
  const graph = {
    nodes: [node('開始', 'manualTrigger'), node('等', 'wait', { seconds: 3600 }), node('後', 'setFields')],
    connections: { 開始: { main: [to('等')] }, 等: { main: [to('後')] } },
  };
  const { site, http, ended } = await open(graph);
  const { id } = await startRun(http, 'w', '開始');
  // The wait must have begun before the rows are copied, or the second site would not open with a
  // waiting run.
  await expect.poll(async () => (await readRun(http, id)).status).toBe('waiting');
  expect((await readRun(http, id)).resume_at).not.toBeNull();
  const { workflows, workflowRuns, workflowRunTurns } = site.tables;
  // Collected before the cancel, so these rows describe a site that stopped while the run was
  // still waiting.
  const data = {
    workflows: workflows.all(),
    workflowRuns: workflowRuns.all(),
    workflowRunTurns: workflowRunTurns.all(),
  };

  await cancelRun(http, id);
  // `ended` uses nothing but the id, so the cast is enough here.
  const cancelled = await ended({ id } as WorkflowRun);
  expect([cancelled.status, turns(cancelled).at(-1)]).toEqual(['cancelled', ['等', 'cancelled']]);

  const anew = await openSite({ data });
  const cut = await readRun(anew.http, id);
  // A wait is not resumed by the new site: both the run and its open turn end as failed, and the
  // time to resume is cleared.
  expect([cut.status, turns(cut).at(-1), cut.resume_at]).toEqual(['failed', ['等', 'failed'], null]);
});

test('a retry does not repeat the nodes that had succeeded, even if they were renamed', async () => {
  // The random number shows whether 抽籤 ran again, since a second draw would practically never give
  // the same value.
  const graph = {
    nodes: [
      node('開始', 'manualTrigger'),
      node('抽籤', 'code', { code: 'return { number: Math.random() }' }),
      node('壞', 'code', { code: 'throw new Error("沒有紙")' }),
    ],
    connections: { 開始: { main: [to('抽籤')] }, 抽籤: { main: [to('壞')] } },
  };
  const { site, http, ended, outputOf } = await open(graph);
  const failed = await ended(await startRun(http, 'w', '開始'));
  const drawn = await outputOf('抽籤');
  // The replacement for 壞 keeps its name and id but no longer throws, so the retry can succeed.
  const mended = graph.nodes.map((each) => (each.name === '壞' ? node('壞', 'setFields') : each));
  // The trigger becomes 抽, and 抽籤 takes over the name 開始. Matching by name alone would now find
  // the output of the trigger, so the nodes have to be matched by id.
  const renamed = renameNode(renameNode({ ...graph, nodes: mended }, '開始', '抽'), '抽籤', '開始');
  site.tables.workflows.patch('w', { graph: renamed });
  expect(await outputOf('開始')).toEqual(drawn);
  const fields = { number: "={{ $('開始').item.json.number }}" };
  const asked = { node_name: '壞', fields, item: drawn[0]![0] };
  expect((await previewNode(http, 'w', asked)).values).toEqual(drawn[0]![0]);

  const retried = (await retryRun(http, failed)) as { run: WorkflowRun };
  const run = await ended(retried.run);
  // The first two turns are taken over from the failed run, and only the mended node really runs.
  expect(run.nodes!.map((each) => [each.status, each.is_carried_over])).toEqual([
    ['success', true],
    ['success', true],
    ['success', false],
  ]);
  // The drawn number arrives unchanged, and the retry is stored as a second run beside the failed
  // one.
  expect([await outputOf('壞'), site.tables.workflowRuns.all().length]).toEqual([drawn, 2]);
});

test.each([
  ['append', '100', [{ 書: '山' }, { 價: 90 }]],
  ['byPosition', '100', [{ 書: '山', 價: 90 }]],
  ['byPosition', '9', [{ 價: 90 }]],
])('a merge by %s waits for every branch that is taken', async (mode, other, expected) => {
  // 價 is connected directly to the trigger, while 書 comes after an IF. The merge must therefore
  // hold the items of input 1 until input 0 has its own. With `other` at 9, 90 is not less, so 書
  // never runs and the merge must not wait for it.
  const { http, ended, outputOf } = await open({
    nodes: [
      node('開始', 'manualTrigger'),
      node('便宜嗎', 'if', { value: '90', operator: 'less', other }),
      node('書', 'setFields', { fields: { 書: '山' } }),
      node('價', 'code', { code: 'return { 價: 90 }' }),
      node('合', 'merge', { mode }),
    ],
    connections: {
      開始: { main: [to('價', '便宜嗎')] },
      便宜嗎: { main: [to('書')] },
      書: { main: [to('合')] },
      價: { main: [[{ node: '合', type: 'main', index: 1 }]] },
    },
  });
  const run = await ended(await startRun(http, 'w', '開始'));
  // The expected items follow the order of the inputs, with 書 from input 0 first, and not the
  // order in which the branches finish.
  expect([run.status, turns(run).at(-1), await outputOf('合')]).toEqual([
    'success',
    ['合', 'success'],
    [expected],
  ]);
});

test('a node of a type that never retries runs once, whatever its settings say', async () => {
  const stop = node('停', 'stopWithError', { message: '=缺 {{ 1 + 1 }} 本' }, { retryOnFail: true });
  const { http, ended } = await open({
    nodes: [node('開始', 'manualTrigger'), stop],
    connections: { 開始: { main: [to('停')] } },
  });
  const { nodes } = await ended(await startRun(http, 'w', '開始'));
  // `retryOnFail` is set, but the count stays at 1. The message also shows that its expression is
  // worked out before the run fails: 1 + 1 becomes 2.
  expect(nodes!.at(-1)).toMatchObject({ status: 'failed', try_count: 1, error: '缺 2 本' });
});

test('a run fails if its output is nested too deep, and copes with a very large one', async () => {
  // Opens a new site for each piece of code, so the failed run cannot affect the next one.
  const run = async (code: string) => {
    const { http, ended } = await open({
      nodes: [node('開始', 'manualTrigger'), node('大', 'code', { code }), node('後', 'setFields')],
      connections: { 開始: { main: [to('大')] }, 大: { main: [to('後')] } },
    });
    return ended(await startRun(http, 'w', '開始'));
  };
  // Wraps an array in another 1500 times. The result has little text but great depth, so the depth
  // alone must cause the failure.
  const deep = 'let a = []; for (let i = 0; i < 1500; i++) a = [a]; return { a }';
  expect((await run(deep)).error).toContain('太多層');
  // Ten million characters, which are about 30 MB in UTF-8. Only the success of the run is
  // checked, not what is kept of the output.
  expect((await run('return { text: "字".repeat(1e7) }')).status).toBe('success');
});

test('a project has a limit for the runs at once, and one for the runs of an hour', async () => {
  const graph = { nodes: [node('開始', 'manualTrigger'), node('做', 'code', { code: 'return {}' })] };
  const { site, http, ended } = await open({ ...graph, connections: { 開始: { main: [to('做')] } } });
  // `open` creates the workflow without a project, so it is moved into one here for the limits
  // below to apply.
  site.tables.workflows.patch('w', { projectId: SEEDED_PROJECTS.harbour });
  const limits = { run_timeout_seconds: null, node_turn_cap: null, keep_runs_days: null };
  const settings = { id: SEEDED_PROJECTS.harbour, ...limits, default_error_workflow_id: null };
  site.tables.projectWorkflowSettings.put({ ...settings, concurrent_runs: 1, runs_per_hour: 2 });

  // The second request is sent after the first has been answered, so it is certain which run gets
  // the only free place.
  const [first, second] = [await startRun(http, 'w', '開始'), await startRun(http, 'w', '開始')];
  expect([first.status, second.status]).toEqual(['running', 'queued']);
  // The queued run already counts towards the two of this hour, so the third is refused before
  // either has to finish.
  await expect(startRun(http, 'w', '開始')).rejects.toThrow('這一小時');
  // The second can only succeed if the end of the first lets it leave the queue.
  expect([(await ended(first)).status, (await ended(second)).status]).toEqual(['success', 'success']);
  const usage = await call(http, projectSettingsEndpoints.runUsage, {
    params: { id: SEEDED_PROJECTS.harbour },
  });
  // The refused start is counted on its own and does not add to `runs`.
  expect(usage.data).toEqual({
    runs: 2,
    refused: 1,
    cap: 2,
    workflows: [{ id: 'w', name: '書店', runs: 2 }],
  });
});
