/*
 * Tests the workflow endpoints through the same requests that the client sends, on a site with
 * seeded data. They cover who reaches a workflow, what a new or copied one starts with, how
 * versions are put back and which graphs are refused. Where only the outcome counts, statusOf
 * turns a request into its status, so that several can be compared in one list.
 */
import { readPermissions } from '@velmora/core/permission/permission-requests';
import { readHistory, restoreHistory } from '@velmora/core/history/history-requests';
import { addressOf, call } from '@velmora/core/http/endpoint';
import { failureOf } from '@velmora/core/http/request-failures';
import { LongNumber } from '@velmora/core/json/long-number';
import { runEndpoints } from '@velmora/core/workflow/run/run-endpoints';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { createWorkflow, duplicateWorkflow } from '@velmora/core/workflow/workflow-requests';
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { SEEDED_WORKFLOWS } from './seed/seeded-workflows';

const { list, read, change, remove, saveGraph } = workflowEndpoints;
/**
 * Any success counts as 200, whatever the site really sent. An error that is not a failed request
 * gives undefined.
 */
const statusOf = (request: Promise<unknown>) =>
  request.then(
    () => 200,
    (error: unknown) => failureOf(error)?.status,
  );

test('the seeded workflows have runs, and each person reaches those that they were granted', async () => {
  const { site, http: lin } = await openSite({ seeds: ['workflowRuns'] });
  const { data, projects } = await call(lin, list);
  // The undefined ones belong to no project.
  expect(data.map(({ name, project, is_active }) => [name, project?.name, is_active])).toEqual([
    ['每日訂單整理', '港邊書店', true],
    ['客訴分流', undefined, false],
    ['新書上架', '中庭改造', false],
    ['舊的電子報', undefined, false],
  ]);
  expect(projects).toHaveLength(2);
  const runs = async (id: string) =>
    (await call(lin, runEndpoints.list, { params: { id }, query: { page: 1 } })).data;
  expect((await runs(SEEDED_WORKFLOWS.orders)).map(({ status }) => status)).toEqual([
    'success',
    'success',
    'failed',
  ]);
  expect((await runs(SEEDED_WORKFLOWS.newsletter))[0]).toMatchObject({ status: 'failed' });

  const viewed = { params: { id: SEEDED_WORKFLOWS.newBooks } };
  const record = (await call(lin, read, viewed)).data;
  // The person may view this workflow but not edit it, so the record offers no address for its
  // permissions.
  expect(record).toMatchObject({ may_edit: false, owner: { id: 'chen' } });
  expect(record.permissions).toBeUndefined();
  const { http: wu } = await signInOn(site, 'wu');
  // Tries to read, rename, run and delete the same workflow, in this order.
  const of = (http: typeof lin) =>
    Promise.all([
      statusOf(call(http, read, viewed)),
      statusOf(call(http, change, { ...viewed, body: { name: '改' } })),
      statusOf(
        call(http, runEndpoints.start, { ...viewed, body: { trigger_node: '開始' }, look: async () => null }),
      ),
      statusOf(http.send(addressOf(remove, viewed), { method: 'DELETE' })),
    ]);
  // Whoever may view the workflow learns with a 403 that a right is missing. Whoever may not see
  // it gets a 404 for everything, so the answer does not reveal that it exists.
  expect([await of(lin), await of(wu)]).toEqual([
    [200, 403, 403, 403],
    [404, 404, 404, 404],
  ]);
});

test('a new workflow is private, and a copy starts switched off', async () => {
  const { site, http } = await openSite({ seeds: ['workflow'] });
  const { graph } = site.tables.workflows.get(SEEDED_WORKFLOWS.byHand)!;
  // The blanks around the name are sent on purpose: the site stores it trimmed.
  expect(await createWorkflow(http, { name: ' 匯入的 ', graph })).toMatchObject({
    name: '匯入的',
    graph,
    is_active: false,
    owner: { id: 'lin' },
    project: null,
  });

  const { orders } = SEEDED_WORKFLOWS;
  // The original is switched on and belongs to a project. The copy takes over only its content, so
  // it neither runs by itself nor shows up for the members of that project.
  expect(await duplicateWorkflow(http, { id: orders, name: '每日訂單整理' })).toMatchObject({
    name: '每日訂單整理（複本）',
    is_active: false,
    project: null,
    graph: site.tables.workflows.get(orders)!.graph,
  });
});

test('an imported graph keeps a number that JavaScript would round', async () => {
  const { http } = await openSite({ seeds: ['workflow'] });
  // This is far above 2 to the power of 53, up to which JavaScript numbers hold every integer
  // exactly. LongNumber keeps the digits as text.
  const parameters = { order: new LongNumber('4000123412341234567') };
  const graph = { nodes: [{ id: 'a', name: 'a', type: 'code', position: [0, 0] as const, parameters }] };
  const made = await createWorkflow(http, { name: '匯入的', graph });
  expect((await call(http, read, { params: { id: made.id } })).data.graph).toEqual(graph);
});

test('every save is a version that can be put back', async () => {
  const { http } = await openSite({ seeds: ['workflow'] });
  const params = { id: SEEDED_WORKFLOWS.orders };
  const before = (await call(http, read, { params })).data;
  expect((await readPermissions(http, before.permissions!)).owner?.name).toBe('林怡君');

  await call(http, saveGraph, { params, body: { graph: { nodes: [] } } });
  await call(http, change, { params, body: { name: '空的' } });
  const base = addressOf(read, { params });
  const records = await readHistory(http, base);
  // Two changes give three records, because the state before the first change is kept as well.
  expect(records).toHaveLength(3);
  // The last record is the oldest, the state before both changes. Restoring it brings back the
  // name and the graph together.
  expect((await restoreHistory(http, base, records.at(-1)!.id)).record).not.toBeNull();
  expect((await call(http, read, { params })).data).toMatchObject({ name: before.name, graph: before.graph });
});

test('a graph that is too large or too deep is refused', async () => {
  const { http } = await openSite({ seeds: ['workflow'] });
  const node = { id: 'a', name: 'a', type: 'code', position: [0, 0] as const };
  const end = { node: 'a', type: 'main', index: 0 };
  // A list nested 1000 levels deep, built from text because that is shorter than a loop.
  const deep = JSON.parse('['.repeat(1000) + ']'.repeat(1000)) as unknown;
  const save = (graph: object) =>
    statusOf(
      call(http, saveGraph, {
        params: { id: SEEDED_WORKFLOWS.byHand },
        body: { graph: graph as { nodes: [] } },
      }),
    );
  // The first three each break one bound: depth, 501 nodes and 5001 connections. The last one
  // saves the same plain node, which shows that the node itself is not the reason for the
  // refusals.
  expect([
    await save({ nodes: [{ ...node, parameters: { deep } }] }),
    await save({ nodes: Array.from({ length: 501 }, () => node) }),
    await save({ nodes: [node], connections: { a: { main: [Array(5001).fill(end)] } } }),
    await save({ nodes: [node] }),
  ]).toEqual([422, 422, 422, 200]);
});
