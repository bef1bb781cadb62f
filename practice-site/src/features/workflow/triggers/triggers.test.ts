/*
 * Tests each way a workflow starts without a click in the editor: webhook, form, schedule and the
 * agent's tool, and also a run that waits in the middle. Each test opens a site of its own with
 * one workflow `w`, whose trigger leads to the node 後. The webhook, form and wait tests call the
 * real addresses with fetch, and runs that go on in the background are awaited by polling the
 * output of 後.
 */
import { call } from '@velmora/core/http/endpoint';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { runEndpoints } from '@velmora/core/workflow/run/run-endpoints';
import { readNodeOutput, readRun, startRun } from '@velmora/core/workflow/run/run-requests';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { openAgent } from '../../ai-agent/testing/open-agent';
import { node, to } from '../seed/graph-parts';

/**
 * The last six characters of $now are the offset from UTC, such as +08:00, so the output of 後 does
 * not depend on when the test runs.
 */
const graphStartedBy = (trigger: ReturnType<typeof node>): WorkflowGraph => ({
  nodes: [trigger, node('後', 'setFields', [1, 0], { fields: { 收到: '={{ $now.slice(-6) }}' } })],
  connections: { [trigger.name]: { main: [to('後')] } },
});

/**
 * Stores the workflow directly in the tables, so switching it on through the endpoint is not part
 * of the setup. A trigger that needs a switched-off workflow passes false.
 */
async function open(trigger: ReturnType<typeof node>, isActive = true) {
  const row = {
    id: 'w',
    ownerId: 'lin',
    name: '觸發',
    isActive,
    graph: graphStartedBy(trigger),
    deletedAt: null,
  };
  // Both readers are functions, so that every call, also one made by expect.poll, asks the site
  // for the present state.
  const { site, http } = await openSite({ data: { workflows: [row] } });
  const record = async () => (await call(http, workflowEndpoints.read, { params: { id: 'w' } })).data;
  const outputs = async () => (await readNodeOutput(http, 'w', '後')).lines;
  return { site, http, record, outputs };
}

const post = (url: string, body: object, headers = {}) =>
  fetch(url, {
    method: 'POST',
    headers: { 'content-type': 'application/json', ...headers },
    body: JSON.stringify(body),
  });

test('a webhook requires its method and its secret, and its live address a workflow that is switched on', async () => {
  const hook = node('收單', 'webhookTrigger', [0, 0], {
    httpMethod: 'post',
    path: '新訂單',
    respond: 'lastNode',
    secret: 's',
  });
  const { site, http, record } = await open(hook);
  const { live_url, test_url, method } = (await record()).webhooks[0]!;
  expect(method).toBe('POST');
  // The GET fails on its method before its missing secret matters, hence 405. The POST has the
  // right method but no secret, hence 401.
  expect([(await fetch(live_url)).status, (await post(live_url, {})).status]).toEqual([405, 401]);

  // The bearer token is sent only to show below that it does not reach the items of the run.
  const headers = { 'x-webhook-secret': 's', authorization: 'Bearer x' };
  const answer = (await (await post(`${live_url}?from=shop`, { 單號: 7 }, headers)).json()) as {
    data: object[];
  };
  expect(answer.data).toMatchObject([{ body: { 單號: 7 }, query: { from: 'shop' }, 收到: '+08:00' }]);
  expect(JSON.stringify(answer)).not.toContain('Bearer');

  await call(http, workflowEndpoints.switchActive, { params: { id: 'w' }, body: { is_active: false } });
  // Switching off closes the live address, while the test address still starts a run.
  expect([(await post(live_url, {}, headers)).status, (await post(test_url, {}, headers)).status]).toEqual([
    404, 200,
  ]);
  // Two runs for the two accepted calls: none of the refused ones left a run behind.
  expect(site.tables.workflowRuns.all().map(({ mode }) => mode)).toEqual(['webhook', 'webhook']);
});

test('the test address of a form takes one submission once somebody listens', async () => {
  // The label contains markup on purpose. The page must show it escaped, while the output keeps it
  // unchanged as a key.
  const fields = { values: [{ fieldLabel: '<b>本數</b>', fieldType: 'number' }] };
  const { http, record, outputs } = await open(
    node('借書', 'formTrigger', [0, 0], { formTitle: '借書', formFields: fields }),
    false,
  );
  const [form] = (await record()).forms;
  const { test_url: url, live_url: live } = form!;
  // The live address is closed because the workflow is switched off, the test address because
  // nobody listens yet.
  expect([(await fetch(live)).status, (await fetch(url)).status]).toEqual([404, 404]);

  await call(http, runEndpoints.listenToForm, { params: { form: form!.id } });
  expect(await (await fetch(url)).text()).toContain('&#60;b&#62;本數');
  // The first field is sent as f0. The text 3 arrives in the output as the number 3, because the
  // field is of type number.
  const send = () => fetch(url, { method: 'POST', body: new URLSearchParams({ f0: '3' }) });
  // The first submission uses up the listening, so the second finds nothing.
  expect([(await send()).status, (await send()).status]).toEqual([200, 404]);
  await expect.poll(outputs).toMatchObject([[{ '<b>本數</b>': 3 }]]);
});

test('a schedule starts its workflow when it is due, and ends when the workflow is switched off', async () => {
  const { site, http, outputs } = await open(
    node('每天', 'scheduleTrigger', [0, 0], { mode: 'daily', atHour: 9 }),
  );
  const { id, nextRunAt } = site.tables.workflowSchedules.all()[0]!;
  // Nine o'clock at +08:00 is 01:00 in UTC.
  expect(nextRunAt).toMatch(/T01:00:00/);
  // Making the schedule due now saves the test from waiting until nine.
  site.tables.workflowSchedules.patch(id, { nextRunAt: site.time() });
  await expect.poll(outputs).toMatchObject([[{ timestamp: expect.any(String) }]]);
  // After the run the schedule is set to the next nine o'clock again, the same moment as before
  // the patch.
  expect(site.tables.workflowSchedules.get(id)?.nextRunAt).toBe(nextRunAt);
  expect(site.tables.workflowRuns.all()).toMatchObject([{ mode: 'schedule', personId: null }]);

  await call(http, workflowEndpoints.switchActive, { params: { id: 'w' }, body: { is_active: false } });
  expect(site.tables.workflowSchedules.all()).toEqual([]);

  // A workflow with a wrong schedule cannot be switched on, because it would never run.
  const { graph } = site.tables.workflows.get('w')!;
  // The cron field holds words instead of a cron expression.
  const wrong = { ...graph!.nodes[0]!, parameters: { mode: 'cron', cron: '每天九點' } };
  site.tables.workflows.patch('w', { graph: { ...graph!, nodes: [wrong, ...graph!.nodes.slice(1)] } });
  const switchOn = call(http, workflowEndpoints.switchActive, {
    params: { id: 'w' },
    body: { is_active: true },
  });
  await expect(switchOn).rejects.toMatchObject({ status: 422 });
  // The route writes the row before it checks the schedule, so this shows that a refused request
  // leaves no change behind.
  expect(site.tables.workflows.get('w')!.isActive).toBe(false);
});

test.each(['webhook', 'form'] as const)('a run waits for a %s at an address of its own', async (until) => {
  const wait = node('等', 'wait', [0, 0], {
    until,
    title: '簽名',
    formFields: { values: [{ label: '姓名' }] },
  });
  const { site, http, outputs } = await open(wait);
  // The wait node cannot start a run, so a manual trigger is put in front of it and the
  // connections are written anew: 開始 to 等 to 後.
  site.tables.workflows.patch('w', {
    graph: {
      nodes: [node('開始', 'manualTrigger', [0, 0]), ...graphStartedBy(wait).nodes],
      connections: { 開始: { main: [to('等')] }, 等: { main: [to('後')] } },
    },
  });
  const { id } = await startRun(http, 'w', '開始');
  await expect.poll(async () => (await readRun(http, id)).resume_address?.kind).toBe(until);
  const { url } = (await readRun(http, id)).resume_address!;
  const send = () => fetch(url, { method: 'POST', body: new URLSearchParams({ f0: '林' }) });
  // The address works once: the first call lets the run continue, and after that the run no longer
  // waits.
  expect([(await send()).status, (await send()).status]).toEqual([200, 404]);
  // A form turns f0 into the label of its field, whereas a webhook passes the body on as it came.
  await expect.poll(outputs).toMatchObject([[until === 'form' ? { 姓名: '林' } : { body: { f0: '林' } }]]);
  expect((await readRun(http, id)).resume_address).toBeNull();
  // Another person cannot read the run. The failed request is turned into null.
  expect(await signInOn(site, 'wu').then(({ http: wu }) => readRun(wu, id).catch(() => null))).toBeNull();
});

test('the agent uses the tool that a workflow offers it', async () => {
  // The tool name contains a blank, so the agent has to find where the name ends and the input 潮間帶
  // begins.
  const tool = node('查', 'aiToolTrigger', [0, 0], { toolName: '查 庫存', toolInputs: [{ name: '書名' }] });
  const row = {
    id: 'w',
    ownerId: 'lin',
    name: '倉庫',
    isActive: true,
    graph: graphStartedBy(tool),
    deletedAt: null,
  };
  const { site, begin } = await openAgent({ data: { workflows: [row] } });
  const reply = await begin('使用工具：查 庫存 潮間帶');
  expect((await reply.events()).text).toContain('"書名":"潮間帶"');
  expect(site.tables.workflowRuns.all()).toMatchObject([{ mode: 'ai_tool', status: 'success' }]);
  // A tool name that no workflow offers ends the job with one error event.
  expect((await (await begin('使用工具：不存在')).events()).named('error')).toHaveLength(1);
});
