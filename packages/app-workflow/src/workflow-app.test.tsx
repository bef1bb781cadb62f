/*
 * Drives the workflow app in a browser through its buttons, addresses and keyboard, and compares
 * the screen with the tables of a test site. The tests start with `open`, which puts a second
 * workflow in the list, so that there is somewhere to go. Where the order of events matters,
 * `site.hold` keeps a request waiting until `release`, and `arrived` tells that it is on its way.
 * `site.disturb` makes requests fail, until its returned function is called or for a given number
 * of times.
 */
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { runEndpoints } from '@velmora/core/workflow/run/run-endpoints';
import { WORKFLOW_LEAVE_QUESTION } from '@velmora/core/workflow/workflow-address';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { NOT_FOUND } from '@velmora/hooks/workflow/editor-store';
import { openWorkflowApp, OPEN_WORKFLOW_ID, workflowRow } from '@velmora/test-kit/workflow/open-workflow-app';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import WorkflowApp from './workflow-app';

/**
 * Connections refer to nodes by name and not by id: the key 開始 and the target 寫訊息 must each match
 * the `name` of a node.
 */
const GRAPH: WorkflowGraph = {
  nodes: [
    { id: 'start', name: '開始', type: 'manualTrigger', position: [0, 0] },
    { id: 'note', name: '寫訊息', type: 'setFields', position: [300, 40] },
  ],
  connections: { 開始: { main: [[{ node: '寫訊息', type: 'main', index: 0 }]] } },
};
/** Like a copy of the open workflow, it has nodes with the same ids and names. */
const OTHER = workflowRow('other', '庫存提醒', { graph: GRAPH });
const AT_OTHER = '/workflow/other';

/**
 * `exact` is needed because names contain each other: 執行 would also match 儲存並執行 in the window of a
 * node.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const heading = () => page.getByRole('heading', { level: 1 });
/**
 * Searched for in the list alone, because the name of the open workflow is in the heading too.
 */
const listed = (name: string) => page.getByRole('navigation', { name: '工作流列表' }).getByText(name);
const cards = () => page.getByTestId('node-card');
/**
 * Reads the cards as they are at this moment, without waiting, so a state that is still to come
 * needs `expect.poll`. A card without the attribute gives null.
 */
const states = () =>
  cards()
    .elements()
    .map((card) => card.getAttribute('data-state'));
const unsavedMark = () => page.getByText('尚未儲存');

/**
 * The options come last, so a test can replace the app, the graph or the other workflows.
 */
const open = (options: Partial<Parameters<typeof openWorkflowApp>[0]> = {}) =>
  openWorkflowApp({ app: WorkflowApp, graph: GRAPH, others: [OTHER], ...options });

/** Moves the cards, which is an edit. */
async function edit() {
  await button('整理排版').click();
  // The wait makes sure that the edit has reached the store before a test goes on to leave the
  // workflow.
  await expect.element(unsavedMark()).toBeVisible();
}

test('a workflow can be created, given a node and run', async () => {
  const { path, site } = await open({ at: '/workflow' });
  await expect.element(page.getByText('先從左邊選一個工作流，或建立一個新的。')).toBeVisible();
  await expectAccessible();

  // With no workflow open, more than one button can have this name, so one of them is picked. The
  // tests that start in a workflow click it without `last`.
  await button('新增工作流').last().click();
  await expect.element(heading()).toHaveTextContent('未命名工作流');
  await expect.element(listed('未命名工作流')).toBeVisible();
  const [made] = (await site.tables.workflows.all()).filter(({ name }) => name === '未命名工作流');
  // Compared with the id in the table of the site, so an address that still had a temporary id
  // would fail.
  expect(path()).toBe(`/workflow/${made!.id}`);

  await button('新增節點').click();
  await page.getByRole('button', { name: /^手動觸發/ }).click();
  await expect.element(unsavedMark()).toBeVisible();
  // A new node is opened at once.
  const nodeWindow = page.getByRole('dialog');
  await expect.element(nodeWindow).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(nodeWindow).not.toBeInTheDocument();
  await button('執行').click();
  await expect.poll(states).toEqual(['success']);
  // Nobody has pressed 儲存, so the run itself must have saved the graph.
  await expect.element(unsavedMark()).not.toBeInTheDocument();
  await expectAccessible();

  // A new node has the same name as the deleted one, but did not run.
  await cards().first().click();
  await userEvent.keyboard('{Delete}');
  await button('新增節點').click();
  await page.getByRole('button', { name: /^手動觸發/ }).click();
  await expect.element(nodeWindow).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // Had the colours been kept by name alone, the new card would show the `success` of the deleted
  // one.
  await expect.poll(states).toEqual([null]);
});

test('what is typed right after Enter has added a node is in the first box of its form, in place of its default', async () => {
  await open({ at: `/workflow/${OPEN_WORKFLOW_ID}` });
  await button('新增節點').click();
  await userEvent.keyboard('等待');
  await expect.element(page.getByRole('button', { name: /^等待/ })).toBeVisible();
  // Enter and the digits are sent in one call with no wait between them, so the digits may come
  // before the form is drawn and must still end up in its box.
  await userEvent.keyboard('{Enter}30');
  await expect
    .element(page.getByRole('dialog').getByRole('textbox', { name: '秒數' }))
    .toHaveTextContent('30');

  // The last node was left on its other tab.
  await page.getByRole('dialog').getByRole('tab', { name: '節點設定' }).click();
  await userEvent.keyboard('{Escape}');
  await button('新增節點').click();
  await userEvent.keyboard('等待');
  // Looked for inside the dialog this time, because the first 等待 node is on the canvas by now and
  // could match as well.
  await expect.element(page.getByRole('dialog').getByRole('button', { name: /^等待/ })).toBeVisible();
  // If the window kept the tab of the node before, the box for the seconds would not be shown and
  // 45 could not get into it.
  await userEvent.keyboard('{Enter}45');
  await expect
    .element(page.getByRole('dialog').getByRole('textbox', { name: '秒數' }))
    .toHaveTextContent('45');
});

test('a workflow that the site refuses to create keeps its name and its nodes, and can be tried again', async () => {
  const { site, path } = await open({ at: '/workflow' });
  const { method, path: createPath } = workflowEndpoints.create;
  // Without `times` the refusal lasts until `mend` is called, so the workflow stays without a row
  // while the node is added.
  const mend = await site.disturb({ method, path: createPath, answer: { status: 403 } });
  const made = async () => (await site.tables.workflows.all()).filter(({ name }) => name === '每日備份');
  await button('新增工作流').last().click();
  // Typed without a click first, so this also needs the name of a new workflow to have the focus.
  await userEvent.keyboard('每日備份{Enter}');
  await expect.element(button('再試一次')).toBeVisible();
  await expect.element(heading()).toHaveTextContent('每日備份');
  await button('新增節點').click();
  await page.getByRole('button', { name: /^手動觸發/ }).click();
  await userEvent.keyboard('{Escape}');
  await mend();
  await button('再試一次').click();
  await expect.poll(made).toHaveLength(1);
  await expect.element(button('再試一次')).not.toBeInTheDocument();
  await button('儲存').click();
  await expect.element(unsavedMark()).not.toBeInTheDocument();
  const [row] = await made();
  // The node was added before the site had any row for the workflow. Its presence in the row shows
  // that the second attempt went on with the same graph.
  expect([path(), row!.graph?.nodes.length]).toEqual([`/workflow/${row!.id}`, 1]);
  await expect.element(heading()).toHaveTextContent('每日備份');
});

test('a new workflow keeps its name if the site refuses it once and it is created by the next press', async () => {
  const { site } = await open({ at: '/workflow' });
  const { method, path } = workflowEndpoints.create;
  // The creation is held so that the name is typed and the next press made before the refusal
  // comes. As only one request gets the 500, the name can reach the table only through another
  // one.
  const created = await site.hold(workflowEndpoints.create);
  await site.disturb({ method, path, answer: { status: 500 }, times: 1 });
  await button('新增工作流').last().click();
  await userEvent.keyboard('每日備份{Enter}');
  await page.getByText('未啟用').last().click();
  await created.release();
  const names = async () => (await site.tables.workflows.all()).map(({ name }) => name);
  await expect.poll(names).toContain('每日備份');
  await expect.element(heading()).toHaveTextContent('每日備份');
});

test.each(['before', 'after'])(
  'the name of a new workflow can be copied if the site refuses to create it %s the person has opened another',
  async (when) => {
    const { site, copied } = await open({ at: '/workflow' });
    const { method, path } = workflowEndpoints.create;
    // In the `after` case the refusal waits until the other workflow is on the screen. In the
    // `before` case nothing is held, and the test waits for 再試一次 instead.
    const held = when === 'after' ? await site.hold(workflowEndpoints.create) : null;
    await site.disturb({ method, path, answer: { status: 403 } });
    await button('新增工作流').last().click();
    if (!held) await expect.element(button('再試一次')).toBeVisible();
    // There is no Enter here: the name has to be kept although the person leaves while still
    // typing it.
    await userEvent.keyboard('每日備份');
    await listed('庫存提醒').click();
    await expect.element(heading()).toHaveTextContent('庫存提醒');
    await held?.release();
    await button('複製內容').click();
    expect(copied).toEqual(['每日備份']);
  },
);

test.each(['can be read', 'cannot be read'])(
  'the name of a new workflow is offered once if the site refuses to create it before the next one %s',
  async (outcome) => {
    const { site, copied } = await open({ at: '/workflow' });
    const { method, path } = workflowEndpoints.create;
    const made = await site.hold(workflowEndpoints.create);
    await site.disturb({ method, path, answer: { status: 403 } });
    await button('新增工作流').last().click();
    await userEvent.keyboard('每日備份');
    const read = await site.hold(workflowEndpoints.read);
    if (outcome === 'cannot be read')
      await site.disturb({ path: workflowEndpoints.read.path, answer: { status: 404 } });
    await listed('庫存提醒').click();
    // The order is the point of this test: the read of the next workflow is under way, then the
    // creation is refused, and only then does the read end, well or badly.
    await read.arrived();
    await made.release();
    await expect.element(button('複製內容')).toBeVisible();
    await read.release();
    if (outcome === 'can be read') await expect.element(heading()).toHaveTextContent('庫存提醒');
    else await expect.element(page.getByText(NOT_FOUND)).toBeVisible();
    // Clicked after the read has ended. If that had led to a second offer, two buttons would match
    // and the click would fail, because a locator must find exactly one element.
    await button('複製內容').click();
    expect(copied).toEqual(['每日備份']);
  },
);

test('the name of a new workflow can be copied in another app if the site refuses to create it, and is there after going back', async () => {
  const { site, router, copied } = await open({ at: '/workflow' });
  const { method, path } = workflowEndpoints.create;
  const made = await site.hold(workflowEndpoints.create);
  const mend = await site.disturb({ method, path, answer: { status: 403 } });
  await button('新增工作流').last().click();
  await userEvent.keyboard('每日備份{Enter}');
  await router.navigate('/chat');
  await made.release();
  await button('複製內容').click();
  expect(copied).toEqual(['每日備份']);
  // Lifted before going back, so the return takes place with a site that accepts the creation
  // again.
  await mend();
  await router.navigate(-1);
  await expect.element(heading()).toHaveTextContent('每日備份');
});

test('an address with a slash at its end is replaced without losing its query, its hash or the screen, and an unknown one by the start page', async () => {
  const { path, router, site } = await open({ at: `/workflow/${OPEN_WORKFLOW_ID}/?x=1#h` });
  await expect.element(heading()).toHaveTextContent('訂單通知');
  expect(path() + location.search + location.hash).toBe(`/workflow/${OPEN_WORKFLOW_ID}?x=1#h`);
  const drawn = await heading().findElement();
  await router.navigate(`/workflow/${OPEN_WORKFLOW_ID}/`);
  await expect.poll(path).toBe(`/workflow/${OPEN_WORKFLOW_ID}`);
  // `toBe` compares the elements themselves, so a heading that was drawn anew with the same text
  // would fail. The single request for the list below shows likewise that the visit did not start
  // again.
  expect(await heading().findElement()).toBe(drawn);
  await expect.poll(() => site.askedFor(workflowEndpoints.list)).toHaveLength(1);

  await router.navigate('/workflow/no/such');
  await expect.poll(path).toBe('/workflow');
  await expect.element(page.getByText(/^先從左邊選一個工作流/)).toBeVisible();
  // This has the form of a workflow address, unlike the one above, so it is not redirected. The
  // site has no such workflow, and the person is told so.
  await router.navigate('/workflow/gone');
  await expect.element(page.getByRole('alert')).toHaveTextContent('找不到這個工作流');
});

test('a run colours only the cards of its own workflow', async () => {
  const { site, router } = await open();
  await button('執行').click();
  await expect.poll(states).toEqual(['success', 'success']);

  // The second run is held while it is being started, so the person changes to the other workflow
  // before the app knows the result.
  const held = await site.hold(runEndpoints.start);
  await button('執行').click();
  await held.arrived();
  await listed('庫存提醒').click();
  await expect.element(heading()).toHaveTextContent('庫存提醒');
  // The cards of the other workflow have the same ids and names as those that ran, so colours
  // matched by node alone would show up here.
  expect(states()).toEqual([null, null]);
  await held.release();
  // Waits until both runs have ended at the site. Without this the next check could pass just
  // because the result was not there yet.
  await expect
    .poll(async () => (await site.tables.workflowRuns.all()).map(({ status }) => status))
    .toEqual(['success', 'success']);
  expect(states()).toEqual([null, null]);

  void router.navigate(-1);
  await expect.element(heading()).toHaveTextContent('訂單通知');
  // Coming back does not bring the colours back either, because a change of address forgets the
  // run.
  expect(states()).toEqual([null, null]);
});

test('「執行」, pressed again after a visit to another app, shows the run that is still being started and starts no second one', async () => {
  const { site, router } = await open({ apps: { document: () => <h1>文檔</h1> } });
  const held = await site.hold(runEndpoints.start);
  await button('執行').click();
  await held.arrived();
  void router.navigate('/document');
  await expect.element(heading()).toHaveTextContent('文檔');
  void router.navigate(-1);
  await expect.element(heading()).toHaveTextContent('訂單通知');
  await button('執行').click();
  await held.release();
  await expect.poll(states).toEqual(['success', 'success']);
  // The button was pressed twice but there is one row, so the second press must have joined the
  // start that was still held.
  expect(await site.tables.workflowRuns.all()).toHaveLength(1);
});

test('a refused run of a node is told, also if the person has gone to another app with its window open', async () => {
  const { site, router } = await open({ apps: { document: () => <h1>文檔</h1> } });
  await cards().first().dblClick();
  const { method, path } = runEndpoints.startNode;
  await site.disturb({ method, path, answer: { status: 422, body: { message: '點數不足。' } } });
  const held = await site.hold(runEndpoints.startNode);
  await button('儲存並執行').click();
  await held.arrived();
  void router.navigate('/document');
  await expect.element(heading()).toHaveTextContent('文檔');
  await held.release();
  // The message names the workflow, since the person is in another app by now and could not tell
  // what was refused.
  await expect.element(page.getByText('「訂單通知」：點數不足。')).toBeVisible();
});

test.for(['權限', '工作流設定', '版本紀錄', '匯出 JSON', '匯入 JSON'])(
  'the dialog %s does not stay for the next workflow',
  async (name) => {
    const { router } = await open();
    await listed('庫存提醒').click();
    await expect.element(heading()).toHaveTextContent('庫存提醒');
    await button('更多').click();
    await page.getByRole('menuitem', { name }).click();
    await expect.element(page.getByRole('dialog')).toBeVisible();
    void router.navigate(-1);
    // An open modal dialog can hide the page behind it from queries by role. With `includeHidden`
    // the heading is found anyway, and it is the next check that decides about the dialog.
    await expect
      .element(page.getByRole('heading', { level: 1, includeHidden: true }))
      .toHaveTextContent('訂單通知');
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  },
);

test('unsaved work is only left after a question', async () => {
  const { asked, path, site } = await open();
  await expect.element(cards().first()).toBeVisible();
  await edit();
  await listed('庫存提醒').click();
  await expect.poll(() => asked.map(({ question }) => question)).toEqual([WORKFLOW_LEAVE_QUESTION]);
  asked[0]!.answer(false);
  // A click on the workflow that is already open must not ask. If it did, its question would be
  // `asked[1]`, and the count of two at the end would be wrong.
  await listed('訂單通知').click();
  expect(path()).toBe(`/workflow/${OPEN_WORKFLOW_ID}`);
  await expect.element(unsavedMark()).toBeVisible();

  const held = await site.hold(workflowEndpoints.read);
  await listed('庫存提醒').click();
  asked[1]!.answer(true);
  await held.arrived();
  // The old cards are still on the screen, but their unsaved changes are already discarded.
  await listed('訂單通知').click();
  await expect.poll(path).toBe(`/workflow/${OPEN_WORKFLOW_ID}`);
  // Still two: while the next workflow is being read, `hasUnsaved` returns false, so going back
  // asks nothing.
  expect(asked).toHaveLength(2);
  await held.release();
  await expect.element(unsavedMark()).not.toBeInTheDocument();
});

test('unsaved changes on the canvas are kept when the permissions are saved', async () => {
  const { site } = await open();
  await expect.element(cards().first()).toBeVisible();
  await edit();
  await button('更多').click();
  await page.getByRole('menuitem', { name: '權限' }).click();
  const box = page.getByRole('dialog');
  await box.getByRole('button', { name: '儲存' }).click();
  await expect.element(box).not.toBeInTheDocument();
  // The list and the workflow are each read once on opening and once more after the permissions
  // are saved. Waiting for both makes sure that the refresh was asked for before the unsaved mark
  // is checked.
  await expect.poll(() => site.askedFor(workflowEndpoints.list)).toHaveLength(2);
  await expect.poll(() => site.askedFor(workflowEndpoints.read)).toHaveLength(2);
  await expect.element(unsavedMark()).toBeVisible();
  // The refresh must leave the undo history alone as well as the graph.
  await expect.element(button('復原')).toBeEnabled();
});

test('a new workflow whose response is late does not replace the one that was opened since', async () => {
  const { site, path } = await open();
  await expect.element(cards().first()).toBeVisible();
  const held = await site.hold(workflowEndpoints.create);
  await button('新增工作流').click();
  await held.arrived();
  await listed('庫存提醒').click();
  await held.release();
  await expect.element(listed('未命名工作流')).toBeVisible();
  // The late workflow is in the list by now, so its response has been handled, and the address
  // still did not follow it.
  expect(path()).toBe(AT_OTHER);

  await site.disturb({ path: workflowEndpoints.create.path, method: 'POST', loseResponse: true, times: 1 });
  await button('新增工作流').click();
  await expect.element(heading()).toHaveTextContent('未命名工作流');
  // The address gets the id of the site when the workflow is there.
  await expect.poll(path).not.toContain('early-');
  // One row for each of the two presses. A retry after the lost response that created the workflow
  // again would make it three.
  expect(await site.tables.workflows.where({ name: '未命名工作流' })).toHaveLength(2);
});
