/*
 * Runs whole workflows on a practice site and checks what their nodes leave behind. Each test
 * builds a graph, and `open` puts it on a new site as workflow `w` and starts it through the same
 * requests that a client sends. Runs go on in the background, so a test waits with `ended` or a
 * poll before it reads outputs, tables or statuses. Several tests then change the stored graph or
 * settings and start, retry or cancel again.
 */
import { call } from '@velmora/core/http/endpoint';
import { failureOf } from '@velmora/core/http/request-failures';
import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { locatorValue } from '@velmora/core/workflow/node-form/choices/locator-value';
import { readNodeInput } from '@velmora/core/workflow/node-form/node-form-requests';
import { runEndpoints } from '@velmora/core/workflow/run/run-endpoints';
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
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { SEEDED_CREDENTIALS } from '../../credentials/seeded-credentials';
import { SEEDED_TABLES } from '../../custom-data/seed/seeded-tables';
import { node, to } from '../seed/graph-parts';
import { workflowRights } from '../workflow-kind';
import type { WorkflowRow } from '../workflow-rows';
import { SEEDED_PROJECTS } from '../../people/seeded-projects';

/**
 * Shared by the graphs that are started by hand. `open` starts the run at this name, so a graph
 * for `w` must contain it.
 */
const START = node('開始', 'manualTrigger', [0, 0]);

/** A graph of these nodes in a row, after a manual trigger. */
const chain = (...nodes: GraphNode[]): WorkflowGraph => ({
  nodes: [START, ...nodes],
  connections: Object.fromEntries(
    nodes.map((each, at) => [(nodes[at - 1] ?? START).name, { main: [to(each.name)] }]),
  ),
});

/**
 * `more` is spread last, so a test can override any default of the row.
 */
const row = (id: string, graph: WorkflowGraph, more: Partial<WorkflowRow> = {}): WorkflowRow => ({
  id,
  ownerId: 'lin',
  projectId: SEEDED_PROJECTS.harbour,
  name: id,
  isActive: false,
  graph,
  deletedAt: null,
  ...more,
});

/**
 * Starts the run before it returns, so a change to `w` afterwards is meant for a later run.
 */
async function open(graph: WorkflowGraph, ...others: WorkflowRow[]) {
  const { site, http } = await openSite({
    seeds: ['customData', 'credentials', 'variables'],
    data: { workflows: [row('w', graph), ...others] },
  });
  // Lets `w` view the other workflows, because the permissions of the running workflow decide what
  // its nodes may read.
  for (const { id } of others)
    workflowRights.lists.set(site, id, [{ kind: 'workflow', id: 'w', words: ['view'] }]);
  const started = await startRun(http, 'w', '開始');
  const statusNow = async () => (await readRun(http, started.id)).status;
  // Accepts any of the three final statuses, so a test that cares which one it was must check the
  // returned run. It follows only the run that `open` started.
  const ended = async (): Promise<WorkflowRun> => {
    await expect.poll(statusNow).toMatch(/success|failed|cancelled/);
    return readRun(http, started.id);
  };
  // Reads by workflow and node name instead of by run id, so it also serves for later runs of `w`.
  // The result has one list for each output of the node.
  const outputOf = async (name: string) => (await readNodeOutput(http, 'w', name)).lines;
  return { site, http, id: started.id, statusNow, ended, outputOf };
}

test('a loop passes its items on in batches, even if a batch returns nothing', async () => {
  // With a batch size of 2 the loop hands out [1, 2], [3, 4] and [5]. The filter keeps numbers
  // above 2, so the first batch comes back empty.
  const graph: WorkflowGraph = {
    nodes: [
      START,
      node('數', 'code', [1, 0], { code: 'return [1, 2, 3, 4, 5].map((n) => ({ n }))' }),
      node('圈', 'loop', [2, 0], { batchSize: 2 }),
      node('留', 'filter', [3, 0], {
        conditions: {
          combinator: 'and',
          conditions: [{ leftValue: '={{ $json.n }}', operator: { operation: 'gt' }, rightValue: '2' }],
        },
      }),
      node('完', 'setFields', [3, 1]),
    ],
    connections: {
      開始: { main: [to('數')] },
      數: { main: [to('圈')] },
      圈: { main: [to('完'), to('留')] },
      留: { main: [to('圈')] },
    },
  };
  const { http, ended, outputOf } = await open(graph);
  expect((await ended()).status).toBe('success');
  expect(await outputOf('完')).toEqual([[{ n: 3 }, { n: 4 }, { n: 5 }]]);
  // The input that is shown is that of the last pass, which held only the fifth item.
  expect((await readNodeInput(http, 'w', '留', {})).items).toEqual([{ n: 5 }]);
});

test('a table node creates and reads real rows, and fails if its table does not exist', async () => {
  const table = locatorValue('list', SEEDED_TABLES.publishers);
  // The first node writes a row, the second finds it by part of its title, and the third names a
  // table that does not exist.
  const { site, ended, outputOf } = await open(
    chain(
      node('寫', 'tableRows', [1, 0], {
        operation: 'create',
        table,
        title: '={{ $vars.shopName }}自印',
        columns: { mode: 'auto', values: {} },
      }),
      node('讀', 'tableRows', [2, 0], { table, search: '自印' }),
      node('沒有的', 'tableRows', [3, 0], { table: locatorValue('id', 'no-table') }),
    ),
  );
  // The error names the node that failed.
  expect(await ended()).toMatchObject({ status: 'failed', error: expect.stringContaining('沒有的') });
  expect(await outputOf('讀')).toMatchObject([[{ 標題: '港邊書店自印' }]]);
  // The new row stays although a later node failed: a failed run does not undo the work of earlier
  // nodes.
  expect(site.tables.customRows.find({ title: '港邊書店自印' })?.tableId).toBe(SEEDED_TABLES.publishers);
});

test('a table node converts its values to the types of the columns, and writes all of its items or none', async () => {
  const table = locatorValue('list', SEEDED_TABLES.books);
  // The first item is valid, since "90" can become a number. The second has the shop's name as its
  // price, which cannot.
  const codes = 'return [{ 標題: "甲", 定價: "90", 書區: "童書" }, { 標題: "乙", 定價: $vars.shopName }]';
  const { site, http, ended, outputOf } = await open(
    chain(
      node('書', 'code', [1, 0], { code: codes }),
      node('寫', 'tableRows', [2, 0], { operation: 'create', table, columns: { mode: 'auto', values: {} } }),
    ),
  );
  expect((await ended()).error).toContain('「定價」：請輸入數字。');
  // The valid item came first, yet it must not have been written either.
  expect(site.tables.customRows.find({ title: '甲' })).toBeUndefined();

  // Defined columns are keyed by the id of the field, not by its name, so the ids are looked up in
  // the seeded table.
  const { fields } = site.tables.customTables.get(SEEDED_TABLES.books)!;
  const idOf = (name: string) => String(fields.find((field) => field.name === name)!.id);
  const section = fields.find(({ name }) => name === '書區')!.options![0]!;
  const values = {
    [idOf('定價')]: '={{ 40 + 50 }}',
    [idOf('書區')]: section.id,
    [idOf('選書人')]: { id: 'wu' },
  };
  const mended = node('寫', 'tableRows', [2, 0], {
    operation: 'create',
    table,
    title: '={{ $json.標題 ?? "丙" }}',
    columns: { mode: 'define', values },
  });
  // The graph now holds this node alone. Nothing supplies a `標題`, so the title falls back to 丙.
  site.tables.workflows.patch('w', { graph: { nodes: [mended] } });
  await runNode(http, 'w', '寫');
  // The Expression 40 + 50 is stored as the number 90, and the ids of the section and the person
  // are read back as names.
  expect(await outputOf('寫')).toMatchObject([
    [{ 標題: '丙', 定價: 90, 書區: section.name, 選書人: '吳思穎' }],
  ]);
});

test('a retry of a loop goes on with the batch that failed', async () => {
  const graph = (code: string): WorkflowGraph => ({
    nodes: [
      START,
      node('數', 'code', [1, 0], { code: 'return [1, 2, 3].map((n) => ({ n }))' }),
      node('圈', 'loop', [2, 0]),
      node('做', 'code', [3, 0], { code }),
      node('完', 'setFields', [3, 1]),
    ],
    connections: {
      開始: { main: [to('數')] },
      數: { main: [to('圈')] },
      圈: { main: [to('完'), to('做')] },
      做: { main: [to('圈')] },
    },
  });
  // Item 1 passes and is marked 一次, then item 2 throws, so the run stops in the second batch.
  const { site, http, ended, outputOf } = await open(
    graph('if ($json.n === 2) throw new Error("壞"); return { n: $json.n, 第: "一次" }'),
  );
  const failed = await ended();
  expect(failed.status).toBe('failed');
  // Must happen before the retry, which is expected to use the changed code.
  site.tables.workflows.patch('w', { graph: graph('return { n: $json.n, 第: "二次" }') });
  await retryRun(http, failed);
  // Item 1 keeps its mark from the first attempt, which shows that its batch was not run again.
  // Items 2 and 3 carry the mark of the second.
  await expect
    .poll(() => outputOf('完'))
    .toEqual([
      [
        { n: 1, 第: '一次' },
        { n: 2, 第: '二次' },
        { n: 3, 第: '二次' },
      ],
    ]);
});

test('an HTTP request reaches the shop with its credential, and nothing else', async () => {
  // With this `onError` a failed request becomes an item with an `error`, and the run goes on.
  // That allows one run to cover the good request and the four refused ones.
  const ask = (name: string, url: string, credential?: string) =>
    node(name, 'httpRequest', [1, 0], { url, credential }, { onError: 'continueRegularOutput' });
  // The last address begins with the shop's path, but its `..` parts resolve to `/oauth/token`,
  // outside the shop.
  const { ended, outputOf } = await open({
    nodes: [
      START,
      ask('書商', '/shop/api/books', SEEDED_CREDENTIALS.publisher),
      ask('沒鑰匙', '/shop/api/books'),
      ask('別人的鑰匙', '/shop/api/books', SEEDED_CREDENTIALS.ownMail),
      ask('外面', 'http://example.com/shop/api/books'),
      ask('登入', '/shop/api/../../oauth/token'),
    ],
    connections: { 開始: { main: [to('書商', '沒鑰匙', '別人的鑰匙', '外面', '登入')] } },
  });
  expect((await ended()).status).toBe('success');
  expect(await outputOf('書商')).toMatchObject([[{ data: [{ 書名: '潮間帶' }, {}, {}] }]]);
  const errors = await Promise.all(['沒鑰匙', '別人的鑰匙', '外面', '登入'].map(outputOf));
  // Compares only the first six characters of each message, so the rest of the wording may change.
  expect(errors.map((outputs) => String((outputs[0]![0] as { error: string }).error).slice(0, 6))).toEqual(
    ['對方拒絕了（', '找不到這個憑證', '練習用的網站', '練習用的網站'].map((words) => words.slice(0, 6)),
  );
});

test('a run keeps the files that it makes, for those who may see it', async () => {
  const { site, http, ended } = await open(
    chain(
      node('表', 'makeFile', [1, 0], { format: 'csv', fileName: '書單', fileKey: 'list' }),
      node('圖', 'makeFile', [2, 0], { format: 'picture' }),
    ),
  );
  const { id, nodes = [] } = await ended();
  // Position 0 is the manual trigger, so the two file nodes are at 1 and 2.
  const fileOf = async (at: number, key: string) => {
    const { output_items: items } = await readRunNode(http, id, nodes[at]!.id);
    return items[0]!.binary![key] as { id: string; fileName: string };
  };
  // The first node names its key `list`; the second names none, and its file is found under
  // `data`.
  const [list, picture] = [await fileOf(1, 'list'), await fileOf(2, 'data')];
  expect(list.fileName).toBe('書單.csv');
  const { url } = (await call(http, runEndpoints.fileDownload, { params: { file: list.id } })).data;
  // The address is fetched without the signed-in client, so it must work by itself.
  expect((await fetch(url)).status).toBe(200);
  // Turns a refusal into its status number, so that successes and failures can be compared in one
  // list.
  const statusOf = (client: typeof http, file: string) =>
    call(client, runEndpoints.filePreview, { params: { file } }).then(
      () => 200,
      (error: unknown) => failureOf(error)?.status,
    );
  const { http: chen } = await signInOn(site, 'chen');
  // The picture can be previewed and the CSV file cannot. Somebody who may not see the run gets
  // 404, as if the file did not exist.
  expect([
    await statusOf(http, picture.id),
    await statusOf(http, list.id),
    await statusOf(chen, picture.id),
  ]).toEqual([200, 422, 404]);
});

test('an agent works on the request of a node, and the run continues with its answer', async () => {
  const { site, http, ended, outputOf, id } = await open(
    chain(node('委託', 'aiAssignment', [1, 0], { request: '示範一個任務' })),
  );
  const run = await ended();
  expect(run.status).toBe('success');
  expect(await outputOf('委託')).toMatchObject([[{ 結果: expect.stringContaining('做完了') }]]);
  // The assignment is addressed by the run and by the row of the node's pass, the second after the
  // trigger.
  const params = { run: id, row: run.nodes![1]!.id };
  const { data } = await call(http, runEndpoints.assignment, { params });
  expect(data).toMatchObject({
    state: 'done',
    is_going: false,
    goals: [{ state: 'done' }, { state: 'done' }],
  });
  expect([data.progress.length, data.outputs.length > 0]).toEqual([2, true]);
  // No agent run may be left over once the node has its answer.
  expect(site.tables.aiRuns.all()).toEqual([]);
  // What the agent costs is charged to the workflow's owner.
  const charges = site.tables.pointCharges.where({ personId: 'lin' });
  expect(charges.reduce((sum, { charge }) => sum + charge!, 0)).toBeGreaterThan(0);
});

test('a workflow runs another one, and the failure of a run starts the workflow for failures', async () => {
  const called = row(
    'called',
    chain(node('加倍', 'code', [1, 0], { code: 'return items.map(({ json }) => ({ 二: json.一 * 2 }))' })),
  );
  // Written out instead of using `chain`, which would put a manual trigger in front.
  const handler = row('handler', {
    nodes: [node('出錯時', 'errorTrigger', [0, 0]), node('記下', 'setFields', [1, 0])],
    connections: { 出錯時: { main: [to('記下')] } },
  });
  const { site, http, ended, outputOf } = await open(
    chain(
      node('一', 'code', [1, 0], { code: 'return { 一: 4 }' }),
      node('叫', 'runWorkflow', [2, 0], { workflow: 'called' }),
      node('停', 'stopWithError', [3, 0], { message: '夠了' }),
    ),
    called,
    handler,
  );
  // This run fails at its last node while no workflow for failures is set.
  await ended();
  // The called workflow received 4 and returned its double.
  expect(await outputOf('叫')).toEqual([[{ 二: 8 }]]);

  site.tables.workflows.patch('w', { settings: { error_workflow_id: 'handler' } });
  // Counted before the second start: the called workflow ran once, and the first failure started
  // no handler.
  for (const id of ['called', 'handler'])
    expect(site.tables.workflowRuns.where({ workflowId: id })).toHaveLength(id === 'called' ? 1 : 0);
  await startRun(http, 'w', '開始');
  // The handler is a run of its own that starts after the failure, so its output has to be polled
  // for.
  await expect
    .poll(async () => (await readNodeOutput(http, 'handler', '記下')).lines)
    .toMatchObject([[{ workflow: { name: 'w' }, execution: { error: expect.stringContaining('夠了') } }]]);
});

test('cancelling a run also cancels the workflow and the agent that it waits for', async () => {
  // An hour is far longer than the test, so only the cancellation can end this wait.
  const called = row('called', chain(node('等', 'wait', [1, 0], { seconds: 3600 })));
  const { site, http, id, statusNow, ended } = await open(
    chain(node('叫', 'runWorkflow', [1, 0], { workflow: 'called' })),
    called,
  );
  const statusOfCalled = () => site.tables.workflowRuns.find({ workflowId: 'called' })?.status;
  // Cancelling has to hit the inner run while it waits, so the test first makes sure that it has
  // got that far.
  await expect.poll(statusOfCalled).toBe('waiting');
  // The outer run counts as waiting too while the workflow that it called is not finished.
  expect(await statusNow()).toBe('waiting');
  await cancelRun(http, id);
  expect((await ended()).status).toBe('cancelled');
  await expect.poll(statusOfCalled).toBe('cancelled');

  // The script holds at `middle`, which keeps the agent at work until the run is cancelled.
  const script = site.services.agent.script([{ say: '開始' }, { hold: 'middle' }, { say: '後半' }]);
  site.tables.workflows.patch('w', {
    graph: chain(node('委託', 'aiAssignment', [1, 0], { request: '盤點' })),
  });
  const assigned = await startRun(http, 'w', '開始');
  // Without this the cancellation could come before the agent has begun.
  await script.reached('middle');
  await cancelRun(http, assigned.id);
  await expect.poll(() => site.tables.aiRuns.all()).toEqual([]);
  expect((await readRun(http, assigned.id)).nodes?.at(-1)?.status).toBe('cancelled');
});

test('conditions compare numbers as people type them, and days', async () => {
  // Compared as plain text, "1,200" would come before "900", so that pair passes only if both are
  // read as numbers. The first pair needs full-width digits to be read as 200.
  const passes = [
    ['300', '２００'],
    ['1,200', '900'],
    ['2026-10-02', '2026/9/30'],
    ['2026-10-02T09:00:00+08:00', '2026-10-01'],
  ];
  // As text, "90" would be greater than "1,200", and 海 greater than "1". Neither may count as
  // greater here.
  const fails = [
    ['90', '1,200'],
    ['2026-09-30', '2026-10-01'],
    ['海', '1'],
  ];
  const { ended, outputOf } = await open(
    chain(
      node('數', 'code', [1, 0], {
        code: `return ${JSON.stringify([...passes, ...fails].map(([one, two]) => ({ one, two })))}`,
      }),
      node('比', 'if', [2, 0], {
        value: '={{ $json.one }}',
        operator: 'greater',
        other: '={{ $json.two }}',
      }),
    ),
  );
  expect((await ended()).status).toBe('success');
  const rows = (lines: string[][]) => lines.map(([one, two]) => ({ one, two }));
  // The first output holds the items that met the condition and the second the others, both in
  // their original order.
  expect(await outputOf('比')).toEqual([rows(passes), rows(fails)]);
});
