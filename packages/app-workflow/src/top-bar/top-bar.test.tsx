/*
 * Tests the bar above the editor through the whole app: renaming, switching on, saving, running
 * and the menu. The tests act as a person would and then check the page, the site's tables or the
 * requests that the site received. `disturb` makes a request fail and `hold` keeps one waiting
 * until it is released, which lets a test place other actions between a request and its answer.
 */
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { runEndpoints } from '@velmora/core/workflow/run/run-endpoints';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { compose, endComposing, pressEnterInComposition } from '@velmora/test-kit/input-method';
import { clickAgain } from '@velmora/test-kit/mouse';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { passTime, stopTime } from '@velmora/test-kit/pass-time';
import { openWorkflowApp, OPEN_WORKFLOW_ID, workflowRow } from '@velmora/test-kit/workflow/open-workflow-app';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SEEDED_WORKFLOWS } from '../../../../practice-site/src/features/workflow/seed/seeded-workflows';
import WorkflowApp from '../workflow-app';

/**
 * The wait of 600 seconds keeps a run going until a test stops it. Pressing 整理排版 on this graph is
 * how the tests get an unsaved change.
 */
const GRAPH: WorkflowGraph = {
  nodes: [
    { id: 'start', name: '開始', type: 'manualTrigger', position: [0, 0] },
    { id: 'wait', name: '等一下', type: 'wait', position: [300, 40], parameters: { seconds: 600 } },
  ],
  connections: { 開始: { main: [[{ node: '等一下', type: 'main', index: 0 }]] } },
};

/**
 * Picks out the requests that rename a workflow. The method is given so that requests with another
 * method on the same path are left alone.
 */
const PATCH_NAME = { method: 'PATCH', path: workflowEndpoints.change.path };

/**
 * Exact, because 儲存 would otherwise also match a longer name such as 儲存中….
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const heading = () => page.getByRole('heading', { level: 1 });
const nameBox = () => page.getByRole('textbox', { name: '工作流名稱' });
const alert = () => page.getByRole('alert');
/**
 * Looks in the sidebar only, so a match shows that a new name has reached the list as well as the
 * heading.
 */
const row = (name: string) =>
  page.getByRole('navigation', { name: '工作流列表' }).getByText(name, { exact: true });

test('the name is edited in place, and saved only if it was changed', async () => {
  const { site } = await openWorkflowApp({ app: WorkflowApp });
  const openBox = () => heading().getByRole('button').click();
  // Types without clearing the box first. The words replace the old name, so this relies on the
  // box opening with its text selected.
  const typed = async (words: string) => {
    await openBox();
    await userEvent.keyboard(words);
  };
  await typed('出貨通知{Enter}');
  // Enter removes the box, so the focus must go back to the button that opened it.
  await expect.element(heading().getByRole('button')).toHaveFocus();
  await expect.element(heading()).toHaveTextContent('出貨通知');
  await expect.element(row('出貨通知')).toBeVisible();

  await site.disturb({ ...PATCH_NAME, answer: { status: 500 }, times: 1 });
  await typed('改不成的名字{Enter}');
  await expect.element(alert()).toHaveTextContent('改名字失敗。');
  await expect.element(heading()).toHaveTextContent('出貨通知');
  // The heading has returned to the saved name, but the box offers the refused one again, so that
  // it need not be retyped.
  await openBox();
  await expect.element(nameBox()).toHaveValue('改不成的名字');
  await userEvent.keyboard('{Escape}');
  // None of the next three attempts may send a request: one is cancelled, one is blank, and one is
  // the current name with spaces around it.
  await typed('別的名字{Escape}');
  await typed('   {Enter}');
  await typed(' 出貨通知 {Enter}');
  await openBox();
  await compose('ㄊㄨㄟˋ');
  // This Enter belongs to the input method. It must not submit the name, so the box is still open
  // afterwards.
  await pressEnterInComposition();
  await endComposing('退');
  await expect.element(nameBox()).toHaveValue('退');
  await userEvent.keyboard('貨通知');
  // Pressing elsewhere saves the name just as Enter does. The row is that of the open workflow, so
  // the page stays the same.
  await row('出貨通知').click();
  await expect.element(heading()).toHaveTextContent('退貨通知');
  const sent = (await site.askedFor(workflowEndpoints.change)).map(({ body }) => body);
  // The full list of requests proves which attempts were sent. The refused name is in it, and the
  // cancelled, blank and unchanged ones are not.
  expect(sent).toEqual(['出貨通知', '改不成的名字', '退貨通知'].map((name) => ({ name })));
});

test('the input for the name shows the new name while that is being saved, and leaving it unchanged does not bring an old name back', async () => {
  const { site } = await openWorkflowApp({ app: WorkflowApp });
  const held = await site.hold(PATCH_NAME);
  await heading().getByRole('button').click();
  await userEvent.keyboard('出貨通知{Enter}');
  await held.arrived();
  // Opens the box again while the first save is still waiting, when the site does not have the new
  // name yet.
  await heading().getByRole('button').click();
  await expect.element(nameBox()).toHaveValue('出貨通知');
  await held.release();
  await expect.element(row('出貨通知')).toBeVisible();
  // The box was left unchanged since it was opened, so this Enter must neither send a request nor
  // restore the earlier name.
  await userEvent.keyboard('{Enter}');
  await expect.element(heading()).toHaveTextContent('出貨通知');

  // Another window renames the workflow while the box is open.
  await heading().getByRole('button').click();
  // Changes the table directly, so the page does not know of this name while its box still holds
  // 出貨通知.
  await site.tables.workflows.patch(OPEN_WORKFLOW_ID, { name: '退貨通知' });
  await page.getByText('未啟用').last().click();
  await expect.element(heading()).toHaveTextContent('退貨通知');
  // Only the first rename was sent. Leaving the unchanged box must not overwrite the other
  // window's name.
  await expect.poll(() => site.askedFor(workflowEndpoints.change)).toHaveLength(1);
});

test('a name that is refused after the next one was typed does not come back', async () => {
  const { site } = await openWorkflowApp({ app: WorkflowApp });
  await site.disturb({ ...PATCH_NAME, answer: { status: 500 }, times: 1 });
  const held = await site.hold(PATCH_NAME);
  // Both names are entered before the release, so the refusal of 出貨 arrives when 送貨 is already the
  // newer name.
  for (const name of ['出貨', '送貨']) {
    await heading().getByRole('button').click();
    await userEvent.keyboard(`${name}{Enter}`);
    await held.arrived();
  }
  await held.release();
  await expect.element(row('送貨')).toBeVisible();
  // The refused name has been replaced, so its failure is of no more use to the person.
  await expect.element(alert()).not.toBeInTheDocument();
  await heading().getByRole('button').click();
  await expect.element(nameBox()).toHaveValue('送貨');
});

test('a refused name is not lost when the person leaves, before or after the refusal', async () => {
  const { site, asked, copied } = await openWorkflowApp({
    app: WorkflowApp,
    others: [workflowRow('returns', '退貨')],
  });
  const refuseNext = () => site.disturb({ ...PATCH_NAME, answer: { status: 500 }, times: 1 });
  const typeName = async (name: string) => {
    await heading().getByRole('button').click();
    await userEvent.keyboard(name);
  };
  await refuseNext();
  await typeName('出貨{Enter}');
  await expect.element(alert()).toHaveTextContent('改名字失敗。');
  await row('退貨').click();
  // The refused name exists only on this page, so leaving must raise exactly one question.
  await expect.poll(() => asked).toHaveLength(1);
  asked.pop()!.answer(false);

  await refuseNext();
  // Now the order is reversed: the person leaves while the request is waiting, and the refusal
  // comes when another workflow is open.
  const held = await site.hold(PATCH_NAME);
  // No Enter here. The press on the other row takes the person out of the box, which sends the
  // name.
  await typeName('送貨');
  await row('退貨').click();
  await expect.element(heading()).toHaveTextContent('退貨');
  await held.release();
  // The box of the first workflow is gone by now, so the notice offers the refused name for
  // copying.
  await button('複製內容').click();
  expect(copied).toEqual(['送貨']);
});

test('a workflow that could not be switched on is reported, also if another one was opened meanwhile', async () => {
  const { site } = await openWorkflowApp({ app: WorkflowApp, others: [workflowRow('returns', '退貨')] });
  const held = await site.hold(workflowEndpoints.switchActive);
  const { path } = workflowEndpoints.switchActive;
  await site.disturb({ path, answer: { status: 422, body: { message: '少了觸發節點。' } }, times: 1 });
  await page.getByText('未啟用').last().click();
  await held.arrived();
  await row('退貨').click();
  await expect.element(heading()).toHaveTextContent('退貨');
  await held.release();
  // The message has to name its workflow, because the heading now shows a different one.
  await expect.element(page.getByText(/^「.+」：少了觸發節點。$/)).toBeVisible();
});

test('a failed save shows the reason and can be repeated', async () => {
  const { site } = await openWorkflowApp({ app: WorkflowApp, graph: GRAPH });
  const refuseOnce = (path: string, message: string) =>
    site.disturb({ path, answer: { status: 422, body: { message } }, times: 1 });
  await button('整理排版').click();
  await refuseOnce(workflowEndpoints.saveGraph.path, '太大了。');
  await button('儲存').click();
  await expect.element(alert()).toHaveTextContent('太大了。');
  // A failed save must keep the changes marked as unsaved, or the person could leave without them.
  await expect.element(page.getByText('尚未儲存')).toBeVisible();
  await button('關閉提示').click();
  await expect.element(alert()).not.toBeInTheDocument();

  await refuseOnce(workflowEndpoints.switchActive.path, '少了觸發節點。');
  await page.getByText('未啟用').last().click();
  await expect.element(alert()).toHaveTextContent('少了觸發節點。');
  // The label is still 未啟用, because the switch moves only after the site has agreed. The refusal
  // was for one request, so this press succeeds.
  await page.getByText('未啟用').last().click();
  await expect.element(page.getByText('啟用中', { exact: true })).toBeVisible();
  await expect.element(alert()).not.toBeInTheDocument();
  await button('儲存').click();
  await expect.element(page.getByText('尚未儲存')).not.toBeInTheDocument();
});

test('the second click of a double click on 儲存 does not overwrite what another window has saved', async () => {
  const { site } = await openWorkflowApp({ app: WorkflowApp, graph: GRAPH });
  await button('整理排版').click();
  // The other window's version has only the first node, so it differs from the graph that this
  // page loaded.
  const graph = { ...GRAPH, nodes: GRAPH.nodes.slice(0, 1) };
  await site.tables.workflows.patch(OPEN_WORKFLOW_ID, { graph });
  await button('儲存').click();
  await expect.element(alert()).toHaveTextContent('剛才在別處存過');
  await clickAgain();
  // Gives a wrongly sent save time to show before the checks that nothing happened.
  await nextFrames();
  expect(alert().elements()).toHaveLength(1);
  // Not even the first click sent the graph: the conflict is found before the save request.
  expect(await site.askedFor(workflowEndpoints.saveGraph)).toEqual([]);

  // A separate click after the warning counts as a decision to overwrite, unlike the second half
  // of a double click.
  await button('儲存').click();
  await expect.element(page.getByText('尚未儲存')).not.toBeInTheDocument();
});

test('a screen reader hears that 儲存 has worked, and where the focus is then', async () => {
  const said: string[] = [];
  const { ariaNotify } = document;
  // Records the announcements in place of the browser's own function, which is put back even if
  // the test fails.
  document.ariaNotify = (words) => void said.push(words);
  onTestFinished(() => void (document.ariaNotify = ariaNotify));
  await openWorkflowApp({ app: WorkflowApp, graph: GRAPH });
  await button('整理排版').click();
  (await button('儲存').findElement()).focus();
  await userEvent.keyboard('{Enter}');
  // The save button disappears with the last unsaved change, so the focus moves to the group
  // around it and is not lost.
  await expect.element(page.getByRole('group', { name: '工作流的按鈕' })).toHaveFocus();
  expect(said).toEqual(['已儲存']);
});

test('a double-click on 執行 starts one run, and 停止 ends it', async () => {
  const { site } = await openWorkflowApp({ app: WorkflowApp, graph: GRAPH });
  const runs = async () => (await site.tables.workflowRuns.all()).map(({ status }) => status);

  // The run panel has a button with the same name.
  const inTopBar = (name: string) => button(name).first();

  // The site starts the run, but the page never gets the answer. A second request here would make
  // a second run.
  await site.disturb({ path: runEndpoints.start.path, method: 'POST', loseResponse: true, times: 1 });
  await button('執行').dblClick();
  // The response was lost, but the page finds the run that was started.
  await expect.element(inTopBar('停止')).toBeVisible();
  expect(await runs()).toHaveLength(1);
  // A further click at the same place now falls on 停止, and must not end the run that was just
  // started.
  await clickAgain();
  await expect.element(inTopBar('停止')).toBeVisible();

  await site.disturb({ path: runEndpoints.cancel.path, answer: { status: 500 }, times: 1 });
  await inTopBar('停止').click();
  await expect.element(alert()).toHaveTextContent('停止失敗');
  // Holds the request so that 取消中… stays long enough to be checked.
  const held = await site.hold(runEndpoints.cancel);
  await inTopBar('停止').click();
  await expect.element(inTopBar('取消中…')).toBeDisabled();
  // The clock is stopped before the release, or the short time in which 停止 remains could pass
  // before the check.
  stopTime();
  await held.release();
  // After the run has ended, 停止 stays for a moment as a disabled button, so that a late press on it does not start
  // another run.
  await expect.element(inTopBar('停止')).toBeDisabled();
  expect(await runs()).toEqual(['cancelled']);
  await passTime(300);
  await expect.element(button('執行')).toBeVisible();
});

test('the focus stays on the button that starts and stops the run, unless the person presses something else meanwhile', async () => {
  const { site } = await openWorkflowApp({ app: WorkflowApp, graph: GRAPH });
  await expect.element(button('執行')).toBeVisible();
  (await button('執行').findElement()).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('停止').first()).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('執行')).toHaveFocus();

  await userEvent.keyboard('{Enter}');
  await expect.element(button('停止').first()).toHaveFocus();
  const held = await site.hold(runEndpoints.cancel);
  await userEvent.keyboard('{Enter}');
  // A disabled button cannot keep the focus, so it falls to the body while the cancel request
  // waits.
  await expect.element(document.body).toHaveFocus();
  // This press on the canvas is the last act, and its target is still in the page. RunButton
  // therefore does not take the focus back when 執行 returns.
  await page.getByRole('application').click({ position: { x: 5, y: 5 } });
  await held.release();
  await expect.element(button('執行')).toBeVisible();
  await expect.element(button('執行')).not.toHaveFocus();
});

test('a workflow with several triggers is run from the one that the person chooses', async () => {
  // The third trigger, 報名表, is disabled, so the menu offers two of the three.
  const triggers = ['收到訂單', '每天九點', '報名表'].map((name, at) => ({
    id: `t${at}`,
    name,
    type: ['webhookTrigger', 'scheduleTrigger', 'formTrigger'][at]!,
    position: [0, at * 200] as [number, number],
    disabled: name === '報名表',
  }));
  await openWorkflowApp({ app: WorkflowApp, graph: { nodes: triggers } });
  await button('執行').click();
  const rows = page.getByRole('menuitem');
  await expect.element(rows.first()).toHaveTextContent('收到訂單');
  await expect.element(rows).toHaveLength(2);
  await rows.nth(1).click();
  // Reads the state of each node card in the order of the page. A card without a state gives null,
  // so only the chosen trigger, 每天九點, may show success.
  const ran = () =>
    page
      .getByTestId('node-card')
      .elements()
      .map((card) => card.getAttribute('data-state'));
  await expect.poll(ran).toEqual([null, 'success', null]);
});

test('a person with read access sees the name and the actions that copy the workflow', async () => {
  await openWorkflowApp({
    app: WorkflowApp,
    at: `/workflow/${SEEDED_WORKFLOWS.newBooks}`,
    seed: ['workflow'],
  });
  await expect.element(heading()).toHaveTextContent('新書上架');
  // Without the right to edit, a press on the name must not open the box.
  await heading().getByRole('button').click();
  await expect.element(nameBox()).not.toBeInTheDocument();
  await expect.element(button('執行')).not.toBeInTheDocument();
  await expect.element(page.getByText('尚未儲存')).not.toBeInTheDocument();
  await button('更多').click();
  await expect.element(page.getByRole('menuitem', { name: '建立複本' })).toBeVisible();
  await expect.element(page.getByRole('menuitem', { name: '刪除' })).not.toBeInTheDocument();
});
