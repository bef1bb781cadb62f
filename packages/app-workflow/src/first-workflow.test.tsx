/*
 * Runs the whole workflow app in a real browser page and works it with mouse and keyboard. The
 * helpers at the top find elements by role, test id or text, and build the larger steps of adding
 * a node, closing its window and connecting two nodes. The second test is one long story: each
 * part needs the nodes, connections and run results that the parts before it left behind.
 */
import { byCss } from '@velmora/test-kit/by-css';
import { pickUp } from '@velmora/test-kit/mouse';
import { openWorkflowApp } from '@velmora/test-kit/workflow/open-workflow-app';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { preloadFields } from './panel/fields/field-components';
import WorkflowApp from './workflow-app';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const card = (name: string) => page.getByTestId('node-card').filter({ hasText: name });
const box = () => page.getByRole('dialog');
const pane = (name: string) => box().getByRole('region', { name });

async function closeWindow() {
  // box() finds a dialog by its role alone, so a window that is still closing could be mistaken
  // for the next one. Waiting here prevents that.
  await userEvent.keyboard('{Escape}');
  await expect.element(box()).not.toBeInTheDocument();
}

/** Adds a node where the canvas was pressed. Its window opens. */
async function add(type: string, x: number) {
  const plane = byCss('.react-flow__pane');
  await plane.click({ button: 'right', position: { x, y: 300 } });
  await page.getByRole('menuitem', { name: '新增節點' }).click();
  // The button's name goes on with a description, as in 「程式碼 用 JavaScript…」, so only its start is
  // compared.
  await page.getByRole('button', { name: new RegExp(`^${type}`) }).click();
  await expect.element(box().getByRole('heading', { level: 2 })).toHaveTextContent(type);
}

async function connect(from: string, to: string) {
  // React Flow puts the handles in a wrapper around the card, so the search goes up to the node
  // first. querySelector takes the first handle of the side, which is enough because the node with
  // two outputs is only used as a target.
  const dot = async (name: string, side: 'source' | 'target') =>
    (await card(name).findElement())
      .closest('.react-flow__node')!
      .querySelector(`.react-flow__handle.${side}`)!;
  const held = await pickUp(await dot(from, 'source'));
  await held.moveTo(await dot(to, 'target'));
  await held.release();
}

test('what is typed right after a new node was added is in its first text box, also in a code editor', async () => {
  await openWorkflowApp({ app: WorkflowApp });
  // The program does this when the page is idle.
  await preloadFields();
  await button('新增節點').click();
  await expect.element(button('程式碼 用 JavaScript 處理所有項目，並回傳新的項目。')).toBeVisible();
  // Nothing is clicked between the keys. The first word filters the list, Enter adds the node, and
  // the rest must reach the code editor of the window that opens.
  await userEvent.keyboard('程式碼{Enter}const a = 1');
  // The anchors make a lost or misplaced character fail: 「onst a = 1」 would not match.
  await expect.element(box().getByRole('textbox', { name: '程式碼' })).toHaveTextContent(/^const a = 1$/);
});

test('a first workflow can be created and run, with data dragged into a field, a node with two outputs, and a note', async () => {
  await openWorkflowApp({ app: WorkflowApp, at: '/workflow', seed: 'all' });
  await button('新增工作流').last().click();
  await expect.element(page.getByRole('heading', { level: 1 })).toHaveTextContent('未命名工作流');

  // The nodes are added at x 100, 320 and 540, thus 220 pixels apart, so that each right-click
  // meets empty canvas and not an earlier card.
  await add('手動觸發', 100);
  await closeWindow();
  await add('資料表', 320);
  await box().getByRole('combobox', { name: '資料表', exact: true }).click();
  await page.getByRole('option', { name: '書籍', exact: true }).click();
  await closeWindow();
  await add('條件判斷', 540);
  await closeWindow();
  await connect('手動觸發', '資料表');
  await connect('資料表', '條件判斷');

  // This is a function because elements() does not wait. The poll calls it again until all three
  // cards report success.
  const states = () =>
    page
      .getByTestId('node-card')
      .elements()
      .map((each) => each.getAttribute('data-state'));
  await button('執行').click();
  await expect.poll(states).toEqual(['success', 'success', 'success']);

  await card('條件判斷').dblClick();
  const value = box().getByRole('textbox', { name: '值', exact: true });
  const key = pane('輸入資料').getByText('定價', { exact: true });
  await expect.element(key).toBeVisible();
  const held = await pickUp(key);
  await held.moveTo(value);
  await held.release();
  // Dropping a key of the input data writes an Expression that reads this key from the item, not
  // the value that was shown.
  await expect.element(value).toHaveTextContent('{{ $json.定價 }}');
  // The result of the Expression covers the next field. A press on the result closes it.
  await box().getByTestId('expression-result').click();
  await box().getByRole('combobox', { name: '比較方式' }).click();
  await page.getByRole('option', { name: '大於', exact: true }).click();
  await box().getByRole('textbox', { name: '比較的值' }).click();
  await userEvent.keyboard('400');
  await closeWindow();

  await button('執行').click();
  await expect.element(page.getByText('尚未儲存')).not.toBeInTheDocument();
  await expect.poll(states).toEqual(['success', 'success', 'success']);
  await card('條件判斷').dblClick();
  // The pattern needs a count that starts with 1 to 9, so 「真 (0 筆)」 fails. With the check below,
  // the condition 定價 > 400 must send books to both outputs.
  await expect.element(pane('輸出資料').getByRole('button', { name: /^真 \([1-9]\d* 筆\)$/ })).toBeVisible();
  await expect.element(pane('輸出資料').getByRole('button', { name: /^假 \([1-9]\d* 筆\)$/ })).toBeVisible();
  await closeWindow();

  // y is 30 here, well above the nodes added at 300, so that the press hits the empty canvas and
  // opens its menu.
  await byCss('.react-flow__pane').click({ button: 'right', position: { x: 300, y: 30 } });
  await page.getByRole('menuitem', { name: '加上便利貼' }).click();
  const note = byCss('.react-flow__node-sticky');
  await note.dblClick();
  await box().getByRole('textbox', { name: '內容' }).click();
  await userEvent.keyboard('記得改定價');
  await box().getByRole('button', { name: '儲存', exact: true }).click();
  await expect.element(note).toHaveTextContent('記得改定價');
});
