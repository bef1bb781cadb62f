/*
 * These browser tests open the whole workflow app and use the run panel as a person would, by
 * button names, region titles and visible texts. Most of them build a small graph with `chain`,
 * open the app with it, start a run and then read the panel through the short locator functions
 * below. The `site` returned by `openWorkflowApp` is the other end of the app: tests read and add
 * rows in its tables, hold or spoil its answers, and cut its live connection. A row added to a
 * table directly stands for something that happened elsewhere, so a test has to make the page read
 * again before it can expect that row.
 */
import { authorizeChannelEndpoint } from '@velmora/core/web/collab/channel-authorization';
import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { runEndpoints } from '@velmora/core/workflow/run/run-endpoints';
import { comeBackToWindow } from '@velmora/test-kit/come-back-to-window';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expectBriefly } from '@velmora/test-kit/expect-briefly';
import { pickUp } from '@velmora/test-kit/mouse';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { OPEN_WORKFLOW_ID, openWorkflowApp } from '@velmora/test-kit/workflow/open-workflow-app';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SEEDED_WORKFLOWS } from '../../../../practice-site/src/features/workflow/seed/seeded-workflows';
import type { WorkflowRunRow } from '../../../../practice-site/src/features/workflow/runs/run-rows';
import WorkflowApp from '../workflow-app';

/** Returns a graph of connected nodes, which is started by hand. */
function chain(...rest: Pick<GraphNode, 'name' | 'type' | 'parameters'>[]): WorkflowGraph {
  // The trigger is put in front, so `nodes[at]` is the node before `rest[at]`. `chain(MESSAGE)`
  // gives `n0` 「開始」 at x 0 and `n1` 「寫訊息」 at x 200, with one connection from the first to the
  // second. Connections are keyed by name, so two nodes with the same name would overwrite each
  // other's entry.
  const nodes = [{ name: '開始', type: 'manualTrigger' }, ...rest];
  return {
    nodes: nodes.map((node, at) => ({ id: `n${at}`, position: [at * 200, 0], ...node })),
    connections: Object.fromEntries(
      rest.map(({ name }, at) => [nodes[at]!.name, { main: [[{ node: name, type: 'main', index: 0 }]] }]),
    ),
  };
}

/**
 * Its field name becomes the column header of the output table, and its value the cell, which the
 * first test looks for.
 */
const MESSAGE = {
  name: '寫訊息',
  type: 'setFields',
  parameters: { fields: [{ name: '標題', value: '七月的新書' }] },
};

const panel = () => page.getByRole('region', { name: '執行面板' });
/**
 * `exact` matters for short names: without it, 「複製」 would also match the button while it says
 * 「已複製」. It has no effect on a regular expression.
 */
const inPanel = (name: string | RegExp) => panel().getByRole('button', { name, exact: true });
const pane = (name: string) => panel().getByRole('region', { name });
/**
 * Tests count the runs by these buttons, so each listed run has to be exactly one button.
 */
const listedRuns = () => panel().getByRole('list', { name: '執行紀錄' }).getByRole('button');
/** Returns the status text of the displayed run. */
const runStatus = () => panel().getByTestId('run-status');
const openPanel = () => page.getByRole('button', { name: '顯示執行面板' }).click();
/**
 * Without `exact`, 「顯示執行面板」 would match too, because it contains 「執行」.
 */
const run = () => page.getByRole('button', { name: '執行', exact: true }).click();

test('a workflow can be run, the output of a node read, and an earlier run opened', async () => {
  const { site } = await openWorkflowApp({ app: WorkflowApp, graph: chain(MESSAGE) });
  const card = await page.getByTestId('node-card').filter({ hasText: '寫訊息' }).findElement();
  const placeOfCard = () => card.getBoundingClientRect().y;
  // Once its size is known, the graph is moved to the middle.
  const viewport = document.querySelector<HTMLElement>('.react-flow__viewport')!;
  // The card must be measured after this move. Measured earlier, its place would differ later even
  // if the panel had moved nothing.
  await expect.poll(() => viewport.style.transform).not.toMatch(/^translate\(0px, ?0px\)/);
  const place = placeOfCard();
  await openPanel();
  await expect.element(panel().getByText('還沒有執行過。')).toBeVisible();
  // The canvas is now lower, and a graph that reacts to this would move in one of the next frames.
  // Without the wait, the comparison could pass too early.
  await nextFrames();
  expect(placeOfCard()).toBe(place);
  await expect.element(panel().getByText(/^按上面的「執行」開始/)).toBeVisible();

  await run();
  await inPanel(/^打開 寫訊息 的資料/).click();
  const output = pane('輸出資料');
  await expect.element(output.getByRole('columnheader', { name: '標題' })).toBeVisible();
  await expect.element(output.getByText('七月的新書')).toBeVisible();
  await expectAccessible();

  // Meanwhile, the person has filled in a form that starts the workflow.
  const [{ id: _id, ...made }] = (await site.tables.workflowRuns.all()) as [WorkflowRunRow];
  // The copy leaves out the id, so it is a second run and not the same one again.
  await site.tables.workflowRuns.add({ ...made, mode: 'form' });
  // The new row is only in the table so far. The list still has one run until the window gets the
  // focus back.
  await expect.element(listedRuns()).toHaveLength(1);
  const [earlier] = listedRuns().elements();
  // The pointer rests on the run while the list grows, which is the moment when a row put above it
  // would cause a wrong press.
  await listedRuns().first().hover();
  comeBackToWindow();
  await expect.poll(() => listedRuns().elements()).toHaveLength(2);
  // The next press must reach the run that the person aims at.
  expect(listedRuns().elements()[0]).toBe(earlier);

  // 「寫訊息」 was open until now. Opening a run from the list starts without a chosen node, so its
  // button is no longer pressed and the output pane asks for a choice.
  await listedRuns().first().click();
  await expect.element(page.getByText(/^這是那次執行時的流程圖/)).toBeVisible();
  await expect.element(inPanel(/^打開 寫訊息 的資料/)).toHaveAttribute('aria-pressed', 'false');
  await expect.element(pane('輸出資料')).toHaveTextContent('先選一個節點');
});

test('a run that waits for its turn is not said to have ended', async () => {
  const { site } = await openWorkflowApp({ app: WorkflowApp, graph: chain(MESSAGE) });
  await run();
  await expect.element(runStatus()).toHaveTextContent('成功');
  const [{ id: _id, ...made }] = (await site.tables.workflowRuns.all()) as [WorkflowRunRow];
  // Only the run itself is added, without any finished node, so the panel has to say that no node
  // has run yet and not that the run is over.
  await site.tables.workflowRuns.add({ ...made, mode: 'form', status: 'queued', startData: { 數量: 1 } });
  comeBackToWindow();
  // The click must wait for the second run. Here the pointer is not on the list, so the queued run
  // comes first, and `first()` would still be the finished one before that.
  await expect.poll(() => listedRuns().elements()).toHaveLength(2);
  await listedRuns().first().click();
  await expect.element(panel()).toHaveTextContent('還沒有節點跑過。');
});

test('a long list of nodes scrolls in its own column', async () => {
  // The names run from 「第 0 步」 to 「第 11 步」. They must differ, because `chain` connects nodes by
  // name.
  const many = Array.from({ length: 12 }, (_, at) => ({ ...MESSAGE, name: `第 ${at} 步` }));
  await openWorkflowApp({ app: WorkflowApp, graph: chain(...many) });
  await run();
  await expect.element(runStatus()).toHaveTextContent('成功');
  // The last step has to be listed before anything is measured, or the list might still be short
  // enough to fit.
  await expect.element(inPanel(/^打開 第 11 步 的資料/)).toBeInTheDocument();
  // This is the element around all columns in `RunPanel`. Equal heights mean that nothing sticks
  // out of it, so the long list can only scroll inside its own column.
  const columns = (await pane('輸出資料').findElement()).closest('.overflow-auto')!;
  expect(columns.scrollHeight).toBe(columns.clientHeight);
});

test('a waiting run continues when its address is called, and its end is shown even if the connection was lost', async () => {
  const graph = chain({ name: '等物流', type: 'wait', parameters: { until: 'webhook' } }, MESSAGE);
  const { site, copied } = await openWorkflowApp({ app: WorkflowApp, graph });
  await run();
  await expect.element(runStatus()).toHaveTextContent('等待中');
  // The button says 「已複製」 just for a moment, so the check has to watch while the click happens.
  // The copied address is used below to wake the run.
  await expectBriefly(inPanel('已複製'), () => inPanel('複製').click());
  await inPanel(/^打開 等物流 的資料/).click();
  await expect.element(pane('輸出資料')).toHaveTextContent('這個節點還沒有執行完。');

  // Joining the live channel again needs this endpoint. It must be held before the cut, otherwise
  // the page could be connected again before the run ends.
  const joins = await site.hold(authorizeChannelEndpoint, { times: 2 });
  await site.live.cut();
  await fetch(copied[0]!, { method: 'POST' });
  // The table is asked directly, because the page cannot know yet that the run has ended.
  await expect
    .poll(async () => (await site.tables.workflowRuns.all()).map(({ status }) => status))
    .toEqual(['success']);
  // This proves that the page really missed the end. Without it, the test would also pass if the
  // cut had no effect.
  await expect.element(runStatus()).toHaveTextContent('等待中');
  // From here the page can join again and has to catch up on its own: the status, the new node,
  // the open output pane, the icon in the list and the stop button all have to follow.
  await joins.release();
  await expect.element(runStatus()).toHaveTextContent('成功');
  await expect.element(inPanel(/^打開 寫訊息 的資料/)).toBeVisible();
  await expect.element(pane('輸出資料')).not.toHaveTextContent('這個節點還沒有執行完。');
  await expect.element(listedRuns().getByRole('img', { name: '成功' })).toBeVisible();
  await expect.element(inPanel('停止')).not.toBeInTheDocument();
});

test('a failed run shows the reason, and is retried only once if the response was lost', async () => {
  // The first step succeeds and the second one stops the run, so the retry below has a finished
  // step to take over. The message has two lines, and so the checks look for its first part only.
  const graph = chain(MESSAGE, {
    name: '檢查庫存',
    type: 'stopWithError',
    parameters: { message: '庫存不足。\n請先補貨。' },
  });
  const { site } = await openWorkflowApp({ app: WorkflowApp, graph });
  await run();
  await expect.element(runStatus()).toHaveTextContent('失敗');
  // In a narrow column, the reason moves below the time and is not cut off after a few letters.
  const reason = listedRuns().getByText(/庫存不足/);
  // The width is in pixels, and it is polled because the layout may still be settling.
  await expect.poll(() => reason.element().clientWidth).toBeGreaterThan(150);
  await inPanel(/^打開 檢查庫存 的資料/).click();
  const node = panel().getByRole('region', { name: '檢查庫存' });
  await expect.element(node.getByText(/^庫存不足。/)).toBeInViewport();

  const unsaved = panel().getByText(/^還沒儲存的修改不會用在重試上/);
  // The last card is 「檢查庫存」. Deleting it leaves the graph with unsaved changes, and undoing that
  // must make it count as saved again, or the note would stay.
  await page.getByTestId('node-card').last().click();
  await userEvent.keyboard('{Delete}');
  await expect.element(unsaved).toBeVisible();
  await page.getByRole('button', { name: '復原', exact: true }).click();
  await expect.element(unsaved).not.toBeInTheDocument();

  // The site does the retry, but the page does not hear of it. A page that simply sent the request
  // again would start a second retry.
  await site.disturb({ path: runEndpoints.retry.path, method: 'POST', loseResponse: true, times: 1 });
  await inPanel('重試').click();
  // The response was lost, but the page finds the new run in the list of the workflow's runs.
  await expect.element(panel().getByText('沿用').first()).toBeVisible();
  await expect.element(listedRuns()).toHaveLength(2);
  // One row is the failed run and one is its retry. A repeated request would have made three.
  expect(await site.tables.workflowRuns.all()).toHaveLength(2);

  const message = '同時執行的數量已經到上限。';
  // This answer is made up and reaches no run: the retry is held back with a reason. The panel
  // shows the reason in place of the retry button.
  await site.disturb({ path: runEndpoints.retry.path, answer: { body: { held: true, message } }, times: 1 });
  await inPanel('重試').click();
  await expect.element(panel().getByText(message)).toBeVisible();
  await expect.element(inPanel('重試')).not.toBeInTheDocument();
});

test('the widths and the visible columns are saved, and one column always stays', async () => {
  await openWorkflowApp({ app: WorkflowApp, graph: chain(MESSAGE) });
  await openPanel();
  const widthOf = async (name: string) =>
    Math.round((await pane(name).findElement()).getBoundingClientRect().width);
  const edge = () => panel().getByRole('separator', { name: '調整輸入資料的寬度' });
  // It is `null` as long as nothing has been saved, which is how the test sees that a drag in
  // progress does not write.
  const kept = () => JSON.parse(localStorage.getItem('workflow:runColumnWidths') ?? 'null') as unknown;

  // With these two columns hidden, input and output share the whole width, which makes the
  // expected ratio easy to work out.
  for (const name of ['執行紀錄', '執行結果']) await inPanel(name).click();
  const whole = (await widthOf('輸入資料')) + (await widthOf('輸出資料'));
  const mouse = await pickUp(edge());
  // The pointer goes to the middle of the output pane. Both panes start with half of the width, so
  // the edge ends at 0.5 + 0.25 = 0.75 of it.
  await mouse.moveTo(pane('輸出資料'));
  expect(kept()).toBeNull();
  await mouse.release();
  // Hidden columns keep their widths.
  expect(kept()).toMatchObject({ history: 1, result: 1 });
  expect((await widthOf('輸入資料')) / whole).toBeCloseTo(0.75, 2);
  // A double click gives both neighbours of the edge their first width again.
  await edge().dblClick();
  expect(kept()).toMatchObject({ input: 1, output: 1 });

  // The output is now the only visible column, so its button is disabled and cannot hide it as
  // well.
  await inPanel('輸入資料').click();
  await expect.element(inPanel('輸出資料')).toBeDisabled();
  // The panel is closed here and not opened by the test again, so the run itself has to bring it
  // back.
  await inPanel('收起面板').click();
  await run();
  // A new run shows its progress, even if that column was hidden.
  await inPanel(/^打開 寫訊息 的資料/).click();
  await expect.element(pane('輸入資料')).toBeVisible();
  // Only the columns that are needed come back. The history was hidden by the person and stays so.
  await expect.element(inPanel('執行紀錄')).toHaveAttribute('aria-pressed', 'false');
});

test('the panel keeps the height to which it was dragged, and leaves room for the canvas', async () => {
  await openWorkflowApp({ app: WorkflowApp, graph: chain(MESSAGE) });
  await openPanel();
  const height = async () => (await panel().findElement()).getBoundingClientRect().height;
  const edge = () => panel().getByRole('button', { name: '調整面板高度' });
  const mouse = await pickUp(edge());
  // The heading is far above the highest allowed edge, so this drag runs into the limit of
  // `RunPanelFrame`, which leaves 8rem for the canvas.
  await mouse.moveTo(page.getByRole('heading', { level: 1 }));
  await mouse.release();
  expect(await height()).toBeGreaterThan(400);
  // The saved number must be the height that is really shown, not the one the pointer asked for.
  // The texts can only be equal because the frame rounds to whole pixels.
  expect(localStorage.getItem('workflow:runPanelHeight')).toBe(String(await height()));
  await expect.element(page.getByRole('toolbar', { name: '畫布工具' })).toBeVisible();
  await edge().dblClick();
  expect(await height()).toBe(280);
});

test('on a phone, the panel covers the canvas, and keys do not reach the cards behind it', async () => {
  // 600 pixels is below the 48rem at which the frame starts to cover the canvas (768 pixels with a
  // root font of 16).
  await page.viewport(600, 800);
  // This also runs if the test fails, so that later tests do not get the small window.
  onTestFinished(() => page.viewport(1280, 800));
  await openWorkflowApp({ app: WorkflowApp, graph: chain(MESSAGE) });
  const cards = page.getByTestId('node-card');
  await expect.element(cards).toHaveLength(2);
  // All cards are selected before the panel covers them. If the key below reached the canvas, it
  // would delete them.
  await userEvent.keyboard('{Control>}a{/Control}');
  await openPanel();
  await panel().getByText('還沒有執行過。').click();
  await userEvent.keyboard('{Backspace}');
  // A deletion might show only after a frame, so an immediate count could miss it.
  await nextFrames();
  await expect.element(cards).toHaveLength(2);
});

test('a person with read access can open an earlier run, and see what the agent did for it', async () => {
  const at = `/workflow/${SEEDED_WORKFLOWS.newBooks}`;
  const { site } = await openWorkflowApp({ app: WorkflowApp, at, seed: ['workflowRuns'] });
  await openPanel();
  // A click needs exactly one match, so the seeded workflow must have a single run in its list.
  await listedRuns().click();
  await expect.element(runStatus()).toHaveTextContent('成功');
  await inPanel(/^打開 請助理整理 的資料/).click();
  const progress = pane('委託進度');
  const outputs = progress.getByRole('heading', { name: '產出' });
  await expect.element(outputs).toBeVisible();
  // Only the next reading fails. The outputs that were read before must stay visible next to the
  // error.
  await site.disturb({ path: runEndpoints.assignment.path, answer: { status: 500 }, times: 1 });
  await progress.getByRole('button', { name: '重新整理' }).click();
  await expect.element(progress.getByText('讀不到委託進度，請再試一次。')).toBeVisible();
  await expect.element(outputs).toBeVisible();
  await expectAccessible(panel());
});

test('the site filters the list of runs, which stays if its next page cannot be read', async () => {
  const graph = chain(MESSAGE);
  const now = new Date().toISOString();
  // A page holds 20 runs, so 21 is the smallest number that gives a second page. All of them
  // succeeded and were started by a schedule, which decides what the filters below find.
  const runs = Array.from({ length: 21 }, (_, at) => ({
    id: `run-${at}`,
    workflowId: OPEN_WORKFLOW_ID,
    personId: null,
    status: 'success' as const,
    mode: 'schedule' as const,
    startNode: '開始',
    retriedId: null,
    graph,
    createdAt: now,
    finishedAt: now,
    resumeAt: null,
    error: null,
    warning: null,
  }));
  const { site } = await openWorkflowApp({ app: WorkflowApp, graph, data: { workflowRuns: runs } });
  await openPanel();
  await expect.element(panel().getByText('共 21 次')).toBeVisible();
  await site.disturb({ path: runEndpoints.list.path, answer: { status: 500 }, times: 1 });
  await inPanel('下一頁').click();
  await expect.element(panel().getByRole('alert')).toHaveTextContent('執行紀錄讀不到');
  // The page number has already moved on, while the list still has the 20 runs of page 1. Page 2
  // would have just one.
  await expect.element(panel().getByText('2 / 2')).toBeVisible();
  await expect.element(listedRuns()).toHaveLength(20);
  await inPanel('再試一次').click();
  await expect.element(panel().getByRole('alert')).not.toBeInTheDocument();

  // All 21 runs match this filter, so there are still two pages, but the list goes back to the
  // first.
  await inPanel('成功').click();
  await expect.element(panel().getByText('1 / 2')).toBeVisible();
  await panel().getByRole('combobox', { name: '執行方式' }).click();
  await page.getByRole('option', { name: '手動' }).click();
  await expect.element(panel().getByText('還沒有執行過。')).toBeVisible();
  const asked = (await site.askedFor(runEndpoints.list)).map(({ query }) => query);
  // The first request, made when the list was opened, is skipped. Page 2 is asked for twice, by
  // the failed reading and by 「再試一次」. Each filter starts at page 1, and the second one keeps the
  // first.
  expect(asked.slice(1)).toEqual([
    { page: '2' },
    { page: '2' },
    { status: 'success', page: '1' },
    { status: 'success', mode: 'manual', page: '1' },
  ]);
});
