import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { locatorValue } from '@velmora/core/workflow/node-form/choices/locator-value';
import { nodeFormEndpoints } from '@velmora/core/workflow/node-form/node-form-endpoints';
import { runEndpoints } from '@velmora/core/workflow/run/run-endpoints';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { pickUp } from '@velmora/test-kit/mouse';
import { SEEDED_WORKFLOWS } from '@velmora/test-kit/site/workflow';
import { openWorkflowApp, OPEN_WORKFLOW_ID } from '@velmora/test-kit/workflow/open-workflow-app';
import { beforeEach, expect, test } from 'vitest';
import { commands, page, userEvent } from 'vitest/browser';
import { SEEDED_TABLES } from '../../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import WorkflowApp from '../../workflow-app';

const to = (node: string) => ({ main: [[{ node, type: 'main', index: 0 }]] });
const GRAPH: WorkflowGraph = {
  nodes: [
    { id: 'start', name: '開始', type: 'manualTrigger', position: [0, 0] },
    {
      id: 'books',
      name: '取資料',
      type: 'code',
      position: [208, 0],
      parameters: { code: "return [{ 書名: '潮間帶' }, { 書名: '環島慢車' }];" },
    },
    {
      id: 'list',
      name: '做成清單',
      type: 'makeFile',
      position: [416, 0],
      parameters: {
        format: 'text',
        text: "={{ $('取資料').item.json.書名 }} 是 取資料 的結果",
        fileName: '書單',
      },
    },
    { id: 'ask', name: '問書商', type: 'httpRequest', position: [624, 0], parameters: { method: 'POST' } },
  ],
  connections: { 開始: to('取資料'), 取資料: to('做成清單'), 做成清單: to('問書商') },
};

const cards = () => page.getByTestId('node-card');
const card = (name: string) => cards().filter({ hasText: name });
/** Returns the node's window, and not a question above it. */
const box = () => page.getByRole('dialog');
const inBox = (role: 'button' | 'spinbutton' | 'tab' | 'textbox', name: string) =>
  box().getByRole(role, { name, exact: true });
const pane = (name: string) => box().getByRole('region', { name });
const unsavedMark = () => page.getByText('尚未儲存');
const notApplied = () => box().getByText('有尚未套用的修改');
const press = (keys: string) => userEvent.keyboard(keys);

// The mouse may still be where the last test left it.
beforeEach(() => commands.moveMouse(0, 0, 1));

async function open(options: Partial<Parameters<typeof openWorkflowApp>[0]> = {}) {
  const app = await openWorkflowApp({ app: WorkflowApp, graph: GRAPH, ...options });
  await expect.element(cards().first()).toBeVisible();
  return app;
}

async function openNode(name: string) {
  await card(name).dblClick();
  await expect.element(box().getByRole('heading', { level: 2 })).toHaveTextContent(name);
}

async function closeWindow(how = '{Escape}') {
  await press(how);
  await expect.element(box()).not.toBeInTheDocument();
}

test.each(Object.entries(SEEDED_WORKFLOWS))(
  'looking at every node of %s changes nothing',
  async (_name, id) => {
    await open({ at: `/workflow/${id}`, seed: 'all' });
    for (const each of cards().all()) {
      await each.dblClick();
      await inBox('tab', '節點設定').click();
      await expect.element(inBox('textbox', '節點名稱')).toBeVisible();
      await inBox('tab', '欄位').click();
      await expect.element(notApplied()).not.toBeInTheDocument();
      await closeWindow();
    }
    await expect.element(unsavedMark()).not.toBeInTheDocument();
  },
);

test('data can be dragged into a field, its result is shown, and the output of the node can be pinned', async () => {
  const { site } = await open();
  await page.getByRole('button', { name: '執行', exact: true }).click();
  await expect.poll(async () => (await site.tables.workflowRuns.all())[0]?.status).toMatch(/success|failed/);
  await openNode('做成清單');
  // The run panel below the window has panes with the same names.
  await expectAccessible(box());

  const key = pane('輸入資料').getByText('書名');
  await expect.element(key).toBeVisible();
  const held = await pickUp(key);
  await held.moveTo(inBox('textbox', '檔名'));
  await held.release();
  await expect.element(inBox('textbox', '檔名')).toHaveTextContent('{{ $json.書名 }}');
  await expect.element(pane('節點').getByText('書單潮間帶').first()).toBeVisible();

  await inBox('button', '儲存並執行').click();
  await expect.element(inBox('button', '儲存並執行')).toBeEnabled();
  await expect.element(notApplied()).not.toBeInTheDocument();
  await pane('輸出資料').getByRole('button', { name: '檔案' }).click();
  await expect.element(pane('輸出資料').getByText(/潮間帶.*\.txt/)).toBeVisible();
  await pane('輸出資料').getByRole('button', { name: '釘選這些資料' }).click();
  await expect.element(pane('輸出資料').getByText('已釘選')).toBeVisible();

  // A renamed node still shows the data of its last run, although the site learns the new name only with the next save.
  await closeWindow();
  await openNode('取資料');
  await inBox('tab', '節點設定').click();
  await inBox('textbox', '節點名稱').click();
  await press('{Control>}a{/Control}讀書單');
  await closeWindow();
  await expect.element(card('讀書單')).toHaveAttribute('data-state', 'success');
  await openNode('做成清單');
  await inBox('tab', '欄位').click();
  await expect.element(pane('輸入資料').getByText('潮間帶').first()).toBeVisible();
  await expect.element(pane('節點').getByText('潮間帶 是 取資料 的結果')).toBeVisible();

  await inBox('button', '儲存並執行').click();
  const question = page.getByRole('alertdialog', { name: '更新釘選資料' });
  await expect.element(question.getByRole('checkbox', { name: '覆蓋釘選資料' })).toBeChecked();
  await expect.element(question.getByRole('button', { name: '取消' })).toHaveFocus();
  await expectAccessible(question);
  // Escape closes only the question.
  await press('{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(box()).toBeVisible();
  await expect.poll(() => site.askedFor(runEndpoints.startNode)).toHaveLength(1);
});

test('the result of an Expression uses the data of a run that ends while the node is open', async () => {
  const { site } = await open();
  const held = await site.hold(runEndpoints.start);
  await page.getByRole('button', { name: '執行', exact: true }).click();
  await held.arrived();
  await openNode('做成清單');
  await expect.poll(() => site.askedFor(nodeFormEndpoints.nodePreview)).toHaveLength(1);
  await held.release();
  await expect.element(pane('節點').getByText('潮間帶 是 取資料 的結果')).toBeVisible();
});

test('「儲存並執行」 runs the node for which it was pressed, whatever is opened while it saves', async () => {
  const { site } = await open();
  await openNode('取資料');
  await inBox('tab', '節點設定').click();
  await inBox('textbox', '節點名稱').click();
  await press('{End}二');
  const held = await site.hold(workflowEndpoints.saveGraph);
  await inBox('button', '儲存並執行').click();
  await held.arrived();
  await expect.element(box().getByRole('heading', { level: 2 })).toHaveTextContent('取資料二');
  await closeWindow();
  await openNode('問書商');
  await expect.element(inBox('button', '執行中…')).toBeDisabled();
  await held.release();
  await expect.element(inBox('button', '儲存並執行')).toBeEnabled();
  const turns = await site.tables.workflowRunTurns.all();
  expect(turns.map(({ nodeName }) => nodeName)).toEqual(['取資料二']);
});

test('a new name of a node is applied to Expressions and connections, but not to normal text, and one undo reverts it', async () => {
  await open();
  await openNode('取資料');
  await inBox('tab', '節點設定').click();
  await inBox('textbox', '節點名稱').click();
  await press('{Control>}a{/Control}讀書單');
  await expect.element(notApplied()).toBeVisible();
  await closeWindow();
  await openNode('做成清單');
  await inBox('tab', '欄位').click();
  await expect
    .element(inBox('textbox', '內容'))
    .toHaveTextContent("{{ $('讀書單').item.json.書名 }} 是 取資料 的結果");
  await closeWindow();
  await press('{Control>}z{/Control}');
  await expect.element(card('取資料')).toBeVisible();
  await expect.element(unsavedMark()).not.toBeInTheDocument();
});

test('typed text is kept however the window is closed, except by 「取消」, and keys never reach the cards', async () => {
  const { asked, site } = await open();
  await card('開始').click();
  await openNode('做成清單');
  await press('{Backspace}{Delete}');
  const name = () => inBox('textbox', '檔名');
  await name().click();
  await press('{End}{Backspace}{Delete}');
  await compose('ㄒㄧㄣ');
  await press('{Escape}');
  await expect.element(box()).toBeVisible();
  await compose('ㄉㄢ');
  await endComposing('籤');
  await inBox('button', '關閉').click();
  expect(cards().all()).toHaveLength(4);
  await expect.element(unsavedMark()).toBeVisible();
  await openNode('做成清單');
  await expect.element(name()).toHaveTextContent('書籤');
  await name().click();
  await press('{End}丟掉');
  await inBox('button', '取消').click();
  await openNode('做成清單');
  await expect.element(name()).toHaveTextContent(/^書籤$/);
  await closeWindow();

  // Invalid JSON cannot be saved in the node. It exists only in its input, so the window asks before it runs the node
  // or closes.
  await openNode('問書商');
  await inBox('textbox', '內容').click();
  await press('{{"a": ');
  await expect.element(box().getByText('內容不是合法的 JSON。')).toBeVisible();
  await inBox('button', '儲存並執行').click();
  await expect.poll(() => asked).toHaveLength(1);
  asked[0]!.answer(false);
  await press('{Escape}');
  await expect.poll(() => asked).toHaveLength(2);
  asked[1]!.answer(false);
  expect(await site.askedFor(runEndpoints.startNode)).toHaveLength(0);
  await inBox('textbox', '內容').click();
  await press('{Control>}a{/Control}{{"a": 1}');
  await expect.element(box().getByText('內容不是合法的 JSON。')).not.toBeInTheDocument();
  await closeWindow();
  await openNode('問書商');
  await expect.element(inBox('textbox', '內容')).toHaveTextContent('"a": 1');
});

test('欄位對應 writes only the columns that are filled, and still names a picked person when it is opened again', async () => {
  let row = '';
  const { site } = await open({
    seed: 'all',
    async prepare({ tables }) {
      row = (await tables.customRows.where({ title: '潮間帶' }))[0]!.id;
      const parameters = { operation: 'update', row, table: locatorValue('list', SEEDED_TABLES.books) };
      const node = { id: 'change', name: '改書籍', type: 'tableRows', position: [0, 0] as [number, number] };
      await tables.workflows.patch(OPEN_WORKFLOW_ID, { graph: { nodes: [{ ...node, parameters }] } });
    },
  });
  const values = async () => (await site.tables.customRows.get(row))!.values;
  const before = await values();
  await openNode('改書籍');
  await inBox('textbox', '選書人').click();
  await press('吳思穎');
  await page.getByRole('button', { name: /吳思穎/ }).click();
  await inBox('textbox', '介紹頁').click();
  await inBox('button', '改用運算式').click();
  await inBox('button', '改用固定值').click();
  await inBox('spinbutton', '定價').click();
  await press('4{Backspace}');
  await inBox('button', '改用運算式').click();
  await inBox('button', '儲存並執行').click();
  const runs = () => site.tables.workflowRuns.where({ workflowId: OPEN_WORKFLOW_ID });
  await expect.poll(async () => (await runs()).map(({ status }) => status)).toEqual(['success']);
  const changed = Object.entries(await values()).filter(([id, value]) => !holdsSameData(value, before[id]));
  expect(changed.map(([, value]) => value)).toEqual([['wu']]);
  // The site's engine is known to read ids, and nothing else.
  const { graph } = (await site.tables.workflows.get(OPEN_WORKFLOW_ID))!;
  const { columns } = graph!.nodes[0]!.parameters as { columns: { values: object } };
  expect(Object.values(columns.values)).toEqual(['wu']);
  await closeWindow();
  await openNode('改書籍');
  await expect.element(pane('節點').getByText('吳思穎')).toBeVisible();
});

test('typed items are kept during a run of the node, and the window asks before it closes', async () => {
  const { asked } = await open();
  await openNode('取資料');
  await pane('輸出資料').getByRole('button', { name: '編輯輸出資料' }).click();
  const items = inBox('textbox', '輸出資料 JSON');
  // What is typed at once replaces the empty list.
  await press('{{"書名": "海"}');
  await inBox('button', '儲存並執行').click();
  await expect.element(inBox('button', '儲存並執行')).toBeEnabled();
  await expect.element(items).toHaveTextContent('"書名": "海"');

  await press('{Escape}');
  await expect.poll(() => asked).toHaveLength(1);
  asked[0]!.answer(false);
  await pane('輸出資料').getByRole('button', { name: '儲存' }).click();
  await expect.element(pane('輸出資料').getByText('已釘選')).toBeVisible();
  await closeWindow();
});

test('items that could not be read are read again in every pane by one press', async () => {
  const { site } = await open();
  const end = await site.disturb({ path: runEndpoints.nodeOutput.path, answer: { status: 503 } });
  await openNode('做成清單');
  const unread = () => box().getByText('讀不到這個節點的資料。');
  await expect.poll(() => unread().elements().length).toBe(2);
  await end();
  await pane('輸出資料').getByRole('button', { name: '再試一次' }).click();
  await expect.poll(() => unread().elements().length).toBe(0);
  await expect.element(pane('輸出資料').getByText('這個節點還沒有執行過。')).toBeVisible();
  await closeWindow();
});

test('a pin of very many items says that it contains only the first ones, until the person removes some', async () => {
  const code = { id: 'many', name: '很多筆', type: 'code', position: [0, 0] as [number, number] };
  await open({
    graph: {
      nodes: [{ ...code, parameters: { code: 'return Array.from({ length: 1001 }, (_, n) => ({ n }));' } }],
    },
  });
  const saysPart = () => pane('輸出資料').getByText('只儲存了前面一部分項目');
  await openNode('很多筆');
  await inBox('button', '儲存並執行').click();
  await expect.element(saysPart()).toBeVisible();
  await pane('輸出資料').getByRole('button', { name: '釘選這些資料' }).click();
  await expect.element(pane('輸出資料').getByText('已釘選')).toBeVisible();
  await expect.element(saysPart()).toBeVisible();

  await pane('輸出資料').getByRole('button', { name: '編輯輸出資料' }).click();
  await inBox('textbox', '輸出資料 JSON').click();
  await press('{Control>}a{/Control}{Backspace}{{"n": 7}');
  await pane('輸出資料').getByRole('button', { name: '儲存' }).click();
  await expect.element(pane('輸出資料').getByText('已釘選')).toBeVisible();
  await expect.element(saysPart()).not.toBeInTheDocument();
  await closeWindow();
});

test('the settings that every node has are limited to valid values, and errors get their own output', async () => {
  const { site } = await open();
  await openNode('取資料');
  await inBox('tab', '節點設定').click();
  await box().getByText('失敗時重試', { exact: true }).click();
  const tries = () => box().getByLabelText('總嘗試次數（最多 5 次）');
  await tries().click();
  await press('{Control>}a{/Control}{Backspace}');
  // An empty input waits for the next number.
  await expect.element(tries()).toHaveValue(null);
  await press('9');
  await box().getByLabelText('執行次數上限', { exact: true }).click();
  await press('20000');
  await box().getByRole('combobox', { name: '這個節點失敗時' }).click();
  await page.getByRole('option', { name: '繼續，把錯誤送到錯誤輸出' }).click();
  await inBox('button', '儲存').click();
  await expect.element(card('取資料')).toBeVisible();
  await expect.element(page.getByText('錯誤', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: '儲存', exact: true }).click();
  await expect.element(unsavedMark()).not.toBeInTheDocument();
  const { graph } = (await site.tables.workflows.where({ id: OPEN_WORKFLOW_ID }))[0]!;
  expect(graph!.nodes[1]).toMatchObject({ maxTries: 5, turnCap: 10_000, onError: 'continueErrorOutput' });
});

test('a person with read access can see everything and change nothing', async () => {
  await open({ at: `/workflow/${SEEDED_WORKFLOWS.newBooks}`, seed: 'all' });
  await openNode('寫上架說明');
  await expect.element(inBox('button', '儲存並執行')).toBeDisabled();
  await expect
    .element(pane('輸出資料').getByRole('button', { name: '釘選這些資料' }))
    .not.toBeInTheDocument();
  await inBox('tab', '節點設定').click();
  await expect.element(inBox('textbox', '節點名稱')).toBeDisabled();
  await inBox('button', '儲存').click();
  await expect.element(box()).not.toBeInTheDocument();
});

test('the widths of the panes can be dragged, and a double-click restores the default ones', async () => {
  await open();
  await openNode('做成清單');
  const widthOf = async (name: string) =>
    Math.round((await pane(name).findElement()).getBoundingClientRect().width);
  const [before, output] = [await widthOf('輸入資料'), await widthOf('輸出資料')];
  const divider = box().getByRole('separator', { name: '調整輸入資料的寬度' });
  const held = await pickUp(divider);
  await held.moveTo(pane('節點').getByRole('heading', { name: '節點' }));
  await held.release();
  expect(await widthOf('輸入資料')).toBeGreaterThan(before);
  expect(await widthOf('輸出資料')).toBe(output);
  await divider.dblClick();
  await expect.poll(() => widthOf('輸入資料')).toBe(before);
});

test('long data scrolls in its own pane, and an error is visible from the end of a long form', async () => {
  await page.viewport(1280, 800);
  const keys = Object.fromEntries(Array.from({ length: 60 }, (_, at) => [`欄位 ${at}`, at]));
  const { site } = await open({ graph: { ...GRAPH, pinData: { 取資料: [{ json: keys }] } } });
  await openNode('做成清單');
  await expect.element(pane('輸入資料').getByText('欄位 59')).toBeInTheDocument();
  const around = (await box().findElement()).closest('.overflow-y-auto')!;
  expect(around.scrollHeight).toBe(around.clientHeight);
  await closeWindow();

  // The button is at the end of a long form.
  await page.viewport(1280, 400);
  await page.getByRole('button', { name: '全部顯示' }).click();
  await openNode('問書商');
  const form = (await box().findElement()).closest('.overflow-y-auto')!;
  form.scrollTo(0, form.scrollHeight);
  const answer = { status: 422, body: { message: '這個月的次數用完了。' } };
  await site.disturb({ path: runEndpoints.startNode.path, answer, times: 1 });
  await inBox('button', '儲存並執行').click();
  await expect.element(box().getByRole('alert')).toBeInViewport({ ratio: 1 });
});

test('the result of an Expression covers neither its title nor the buttons of the window', async () => {
  await page.viewport(1280, 600);
  await open();
  await openNode('做成清單');
  const [text, result] = [inBox('textbox', '內容'), page.getByTestId('expression-result')];
  /** This is measured, because a click of the test would first scroll a covered button into view. */
  const isCovered = (name: string) => {
    const button = inBox('button', name).element();
    const { left, right, top, bottom } = button.getBoundingClientRect();
    return !button.contains(document.elementFromPoint((left + right) / 2, (top + bottom) / 2));
  };
  for (const end of ['{Control>}{End}{/Control}', '{Enter}{Enter}{Enter}{Enter}{Enter}{Enter}']) {
    await text.click();
    await press(end);
    await expect.element(result).toBeInViewport({ ratio: 1 });
    await expect.poll(() => ['改用運算式', '儲存', '儲存並執行'].filter(isCovered)).toEqual([]);
  }
  await inBox('button', '儲存').click();
  await expect.element(box()).not.toBeInTheDocument();
});
