/*
 * Drives the mounted workflow app with mouse, key and clipboard input in a browser, and checks its
 * cards, connections, selection and stored graph. Each test calls `open`, which waits until the
 * view has moved to the graph, because places measured before that would be out of date. The small
 * helpers look at the page anew on each call, so `expect.poll` can repeat them until an edit has
 * been drawn. Where the stored result matters, `saved` presses the save button and reads the row
 * back from the site's table.
 */
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { byCss } from '@velmora/test-kit/by-css';
import { pickUp } from '@velmora/test-kit/mouse';
import { NO_WORKFLOW_TEXT } from '@velmora/hooks/workflow/graph/canvas-clipboard';
import { SEEDED_WORKFLOWS } from '@velmora/test-kit/site/workflow';
import { openWorkflowApp, OPEN_WORKFLOW_ID, workflowRow } from '@velmora/test-kit/workflow/open-workflow-app';
import { expect, test } from 'vitest';
import { page, userEvent, type Locator } from 'vitest/browser';
import WorkflowApp from '../workflow-app';

/**
 * A target as the graph stores it: the node is given by name, not by id, and `index` counts inputs
 * from 0. `end('彙整', 1)` is the second input of 彙整.
 */
const end = (node: string, index = 0) => ({ node, type: 'main', index });
/**
 * Connections are keyed by the name of the source. Each inner list belongs to one output, so this
 * graph starts with one connection, from the first output of 開始. The note must stay the fourth
 * node, because the resize test reads `nodes[3]`.
 */
const GRAPH: WorkflowGraph = {
  nodes: [
    { id: 'start', name: '開始', type: 'manualTrigger', position: [0, 0] },
    { id: 'check', name: '大單嗎', type: 'if', position: [208, 0] },
    { id: 'join', name: '彙整', type: 'merge', position: [416, 0], parameters: { numberInputs: 2 } },
    { id: 'memo', name: '備註', type: 'stickyNote', position: [0, 192], parameters: { content: '# 標題' } },
  ],
  connections: { 開始: { main: [[end('大單嗎')]] } },
};

const card = (name: string) => page.getByTestId('node-card').filter({ hasText: name });
/** A button above a card. They appear when the card is pointed at. */
const toolOf = (node: string, name: string) =>
  page.getByRole('group', { name: node }).getByRole('button', { name });
/**
 * Notes have another test id and are not counted: `GRAPH` has four nodes, but gives three names.
 */
const names = () =>
  page
    .getByTestId('node-card')
    .elements()
    .map((each) => each.textContent);
const connectionCount = () => document.querySelectorAll('.react-flow__edge').length;
/**
 * Takes the id of a node, unlike the helpers that take its name. `dot('check', 'outputs', 1)`
 * looks for the handle `outputs/main/1`, the second output.
 */
const dot = (id: string, side: 'inputs' | 'outputs', at = 0) =>
  document.querySelector(`[data-id="${id}"] [data-handleid="${side}/main/${at}"]`)!;
/**
 * Counts notes too, so selecting all of `GRAPH` gives 4 although `names` gives 3.
 */
const pickedCount = () => document.querySelectorAll('.react-flow__node.selected').length;
/**
 * Measured in the window, so the result also changes when the view is moved or zoomed.
 */
const placeOf = async (name: string) => (await card(name).findElement()).getBoundingClientRect();
const plane = () => byCss('.react-flow__pane');

const view = () => document.querySelector<HTMLElement>('.react-flow__viewport')!.style.transform;
/**
 * These are the places within the graph. Moving or zooming the view leaves them as they are, and
 * only a moved, added or removed node changes the list.
 */
const placesOnPage = () =>
  [...document.querySelectorAll<HTMLElement>('.react-flow__node')].map(({ style }) => style.transform);

/**
 * `options` are spread last, so a test can replace the graph. A graph whose view ends at 0, 0
 * would time out here, so an empty workflow has to be reached by navigation afterwards.
 */
async function open(options: Partial<Parameters<typeof openWorkflowApp>[0]> = {}) {
  const app = await openWorkflowApp({ app: WorkflowApp, graph: GRAPH, ...options });
  // The view moves once, after all cards were measured.
  await expect.poll(view).not.toMatch(/^$|translate\(0px, 0px\)/);
  /** Saves as a person does, and returns what the site has stored. */
  const saved = async () => {
    await page.getByRole('button', { name: '儲存', exact: true }).click();
    // The row is read only after the mark for unsaved changes is gone. Otherwise it could still
    // hold the graph from before the save.
    await expect.element(page.getByText('尚未儲存')).not.toBeInTheDocument();
    const [row] = await app.site.tables.workflows.where({ id: OPEN_WORKFLOW_ID });
    return row!.graph!;
  };
  return { ...app, saved };
}

async function drag(from: Element | Locator, to: Element | Locator) {
  const held = await pickUp(from);
  await held.moveTo(to);
  await held.release();
}

test('two cards can be connected, several moved at once, and each of these edits undone in one step', async () => {
  const { saved } = await open();
  // The first edit joins the second output to the second input, which brings the connections from
  // 1 to 2.
  await drag(dot('check', 'outputs', 1), dot('join', 'inputs', 1));
  await expect.poll(connectionCount).toBe(2);

  await userEvent.keyboard('{Control>}a{/Control}');
  expect(pickedCount()).toBe(4);
  const before = await placeOf('開始');
  // 彙整 is dragged but 開始 is measured, which shows that the whole selection moved and not just the
  // card under the pointer.
  await drag(card('彙整'), page.getByTestId('sticky-note'));
  await expect.poll(async () => (await placeOf('開始')).left).not.toBe(before.left);
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.poll(async () => (await placeOf('開始')).left).toBeCloseTo(before.left);

  // The position of a list is the number of the output. Output 0 of 大單嗎 has no target, so an empty
  // list must stand before the one for output 1.
  const graph = await saved();
  expect(graph.nodes).toEqual(GRAPH.nodes);
  expect(graph.connections).toEqual({ ...GRAPH.connections, 大單嗎: { main: [[], [end('彙整', 1)]] } });
  // The undo steps outlast the save: this one takes back the connection, from 2 to 1.
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.poll(connectionCount).toBe(1);
});

test('keys delete cards only while nobody types, and pasting restores them', async () => {
  const { copied } = await open();
  document.getSelection()!.selectAllChildren(await page.getByRole('heading', { level: 1 }).findElement());
  await card('大單嗎').click();
  // Text was selected too, but the card was selected after it, so the card is copied.
  await userEvent.keyboard('{Control>}c{/Control}');
  // One copy with one node in it. Had the selected heading won, its text would not parse as a
  // graph.
  await expect
    .poll(() => copied.map((text) => (JSON.parse(text) as WorkflowGraph).nodes.length))
    .toEqual([1]);
  // Control is held down across the click, so 彙整 joins the selection instead of replacing it.
  await userEvent.keyboard('{Control>}');
  await card('彙整').click();
  await userEvent.keyboard('{/Control}');
  expect(pickedCount()).toBe(2);

  await plane().click({ button: 'right', position: { x: 300, y: 30 } });
  await page.getByRole('menuitem', { name: '新增節點' }).click();
  await expect.element(page.getByPlaceholder('搜尋節點')).toHaveFocus();
  // The focus is in the search field, so both keys must edit the text and leave the three cards
  // alone. After Backspace the rest of the text still matches no node.
  await userEvent.keyboard('沒有這種{Backspace}{Delete}');
  await expect.element(page.getByText('找不到符合的節點。')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(names()).toHaveLength(3);

  // One object serves all the events, so what the cut writes can be read, replaced and pasted
  // without the clipboard of the system.
  const clipboard = new DataTransfer();
  const send = (type: string) => {
    const event = new ClipboardEvent(type, { clipboardData: clipboard, bubbles: true, cancelable: true });
    document.body.dispatchEvent(event);
  };
  send('cut');
  await expect.poll(names).toHaveLength(1);
  // Kept aside, because the next line overwrites it with text that is no workflow.
  const cut = clipboard.getData('text/plain');
  clipboard.setData('text/plain', '一句話');
  send('paste');
  await expect.element(page.getByText(NO_WORKFLOW_TEXT)).toBeVisible();
  clipboard.setData('text/plain', cut);
  send('paste');
  await expect.poll(names).toHaveLength(3);
  await expect.element(page.getByText(NO_WORKFLOW_TEXT)).not.toBeInTheDocument();
  // The pasted cards are the selection now, so Backspace removes these two and leaves the one that
  // was never cut.
  expect(pickedCount()).toBe(2);
  await userEvent.keyboard('{Backspace}');
  await expect.poll(names).toHaveLength(1);

  // A card that gets the focus by the keyboard is selected, and has the menu too.
  const focused = async () => {
    // Each poll presses Tab once more, so the test does not depend on how many elements come
    // before the first card.
    await userEvent.keyboard('{Tab}');
    return document.activeElement?.getAttribute('data-test');
  };
  await expect.poll(focused).toBe('node-card');
  expect(pickedCount()).toBe(1);
  await userEvent.keyboard('{Shift>}{F10}{/Shift}');
  await expect.element(page.getByRole('menuitem', { name: '開啟設定' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // Closing the menu must give the focus back to the card, or a person at the keyboard would lose
  // the place.
  await expect.poll(() => document.activeElement?.getAttribute('data-test')).toBe('node-card');
});

test('the Tab key goes from a card to its own buttons, which are grouped under the name of the node', async () => {
  const { saved } = await open();
  ((await card('大單嗎').findElement()) as HTMLElement).focus();
  // The second stop after the card is the button that disables it. Pressing it changes its label,
  // so it is looked up under the new name afterwards.
  await userEvent.keyboard('{Tab}{Tab}');
  const tools = page.getByRole('group', { name: '大單嗎' });
  await expect.element(tools.getByRole('button', { name: '停用' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(tools.getByRole('button', { name: '啟用' })).toBeInTheDocument();
  expect((await saved()).nodes.filter(({ disabled }) => disabled).map(({ name }) => name)).toEqual([
    '大單嗎',
  ]);
});

test('the button that removes a connection says which one, also by keyboard', async () => {
  // With a second connection on the canvas, the label has to tell the two apart.
  const { saved } = await open({
    graph: { ...GRAPH, connections: { ...GRAPH.connections, 大單嗎: { main: [[end('彙整')]] } } },
  });
  const remove = page.getByRole('button', { name: '移除從「大單嗎」到「彙整」的連線' });
  ((await remove.findElement()) as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(connectionCount).toBe(1);
  // The list of the output stays behind empty, and the key of the source is kept.
  expect((await saved()).connections).toEqual({ ...GRAPH.connections, 大單嗎: { main: [[]] } });
});

test('keys and pasted cards do not reach the canvas behind a dialog, even after a press beside the dialog', async () => {
  await open();
  // This deletion gives undo something to take back. If Control+Z reached the canvas behind a
  // dialog, 彙整 would return and the count would be 3, not 2.
  await card('彙整').click();
  await userEvent.keyboard('{Delete}');
  await expect.poll(names).toHaveLength(2);
  // Selected on purpose: a Backspace that reached the canvas would delete this card.
  await card('大單嗎').click();
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', JSON.stringify(GRAPH));

  const choose = (name: string) => page.getByRole('menuitem', { name, exact: true }).click();
  // Each entry opens its dialog by another way, and its key is the message shown if a count is
  // wrong.
  const dialogs = {
    async 新增節點() {
      await plane().click({ button: 'right', position: { x: 300, y: 30 } });
      await choose('新增節點');
    },
    async 重新命名() {
      await card('大單嗎').click({ button: 'right' });
      await choose('重新命名');
    },
    async 刪除節點() {
      await card('大單嗎').hover();
      await toolOf('大單嗎', '刪除').click();
    },
    async 建立複本() {
      await page.getByRole('button', { name: '更多' }).click();
      await choose('建立複本');
    },
  };
  for (const [name, openDialog] of Object.entries(dialogs)) {
    await openDialog();
    const dialog = page.getByRole('dialog').or(page.getByRole('alertdialog'));
    await expect.element(dialog).toBeVisible();
    document.body.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }));
    // Presses whatever lies 5 pixels from the lower left corner of the window. Such a press can
    // take the focus out of the dialog, so the keys are tried after it.
    await userEvent.click(document.elementFromPoint(5, innerHeight - 5)!, { position: { x: 5, y: 5 } });
    expect(names(), name).toHaveLength(2);
    await userEvent.keyboard('{Control>}z{/Control}');
    expect(names(), name).toHaveLength(2);
    await userEvent.keyboard('{Backspace}');
    expect(names(), name).toHaveLength(2);
    await userEvent.keyboard('{Escape}');
    await expect.element(dialog).not.toBeInTheDocument();
  }
  // Shows that the keys work again once no dialog is open, and that the card was still selected: 2
  // becomes 1.
  await userEvent.keyboard('{Backspace}');
  await expect.poll(names).toHaveLength(1);
});

test('a node is added where the menu was opened, and renaming it updates everything that names it', async () => {
  const { saved } = await open();
  const at = { x: 260, y: 300 };
  // The position is copied, because the test runner changes the object.
  await plane().click({ button: 'right', position: { ...at } });
  await page.getByRole('menuitem', { name: '新增節點' }).click();
  await userEvent.keyboard('等待{Enter}');
  // The menu was opened at a point relative to the pane, but `placeOf` measures in the window, so
  // the corner of the pane is subtracted. A card 10 pixels to the right and 12 below is about 15.6
  // away and still passes.
  const { left, top } = (await plane().findElement()).getBoundingClientRect();
  await expect.element(card('等待')).toBeVisible();
  const placed = await placeOf('等待');
  expect(Math.hypot(placed.left - left - at.x, placed.top - top - at.y)).toBeLessThan(16);
  // A new node is opened at once.
  const nodeWindow = page.getByRole('dialog');
  await expect.element(nodeWindow).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(nodeWindow).not.toBeInTheDocument();

  await card('開始').click({ button: 'right' });
  await page.getByRole('menuitem', { name: '重新命名' }).click();
  await userEvent.keyboard('早上九點{Enter}');
  await expect.element(card('早上九點')).toBeVisible();
  // The key of the connection must follow the new name, since connections refer to nodes by name.
  expect((await saved()).connections).toEqual({ 早上九點: { main: [[end('大單嗎')]] } });
});

test('the corner of a note follows the pointer at every zoom, and a locked note cannot be resized', async () => {
  const { saved } = await open();
  // Makes the zoom smaller first, so that a distance on the screen differs from the same distance
  // in the graph.
  for (let press = 0; press < 3; press += 1) await page.getByRole('button', { name: '縮小' }).click();
  const note = page.getByTestId('sticky-note');
  const right = () => Math.round(note.element().getBoundingClientRect().right);
  const target = (await card('彙整').findElement()).getBoundingClientRect();
  await expect.poll(right).toBeLessThan(target.left);
  await drag(page.getByRole('button', { name: '調整便利貼大小' }), card('彙整'));
  await expect.poll(right).toBeGreaterThan(target.left);
  // The drag ends on 彙整, so the edge of the note is compared with the middle of that card.
  expect(Math.abs(right() - (target.left + target.right) / 2)).toBeLessThan(12);
  // The stored width is in units of the graph, not in pixels of the screen. The note starts at 0
  // and 彙整 at 416, so an edge within that card means more than 400.
  const { width } = (await saved()).nodes[3]!.parameters!;
  expect(Number(width)).toBeGreaterThan(400);

  await note.click({ button: 'right', position: { x: 10, y: 10 } });
  await page.getByRole('menuitem', { name: '鎖定' }).click();
  await expect.element(page.getByRole('img', { name: '已鎖定' })).toBeVisible();
  await expect.element(page.getByRole('button', { name: '調整便利貼大小' })).not.toBeInTheDocument();
});

test('a graph with odd names, unknown types and invalid connections is shown, with every connection between two of its nodes', async () => {
  // Names such as `constructor` exist on every plain object, so a careless lookup would find them.
  // The first id would break a selector that does not escape it, two nodes share an id, and one
  // has no position.
  const odd = [
    { id: 'a"]', name: '__proto__', type: 'manualTrigger', position: [0, 0] },
    { id: 'b', name: 'constructor', type: 'toString', position: [200, 0] },
    { id: 'b', name: '同一個 id', type: 'merge' },
    {
      id: 'n',
      name: 'n',
      type: 'stickyNote',
      position: [0, 300],
      parameters: {
        content: '<img src="x"> **粗** [連結](http://x.test)',
        color: 'constructor',
        width: 'abc',
      },
    },
  ];
  // Parsed from text, because `__proto__` in an object literal would set the prototype instead of
  // adding a key. Two connections remain: from `__proto__` to `constructor`, and from there to 同一個
  // id. The number, the text and whatever names 沒有這個 are left out.
  const connections = JSON.parse(`{
    "__proto__": { "main": [[{ "node": "constructor", "type": "main", "index": 0 }, 5], "x"] },
    "constructor": { "main": [null, [{ "node": "同一個 id", "index": 7 }, { "node": "沒有這個" }]] },
    "沒有這個": { "main": [[{ "node": "constructor" }]] }
  }`) as WorkflowGraph['connections'];
  let types!: { release(): Promise<unknown> };
  await open({
    graph: { nodes: odd, connections } as unknown as WorkflowGraph,
    async prepare(site) {
      // Holds back the list of node types, so the test can see that no type is called missing
      // before the list has arrived.
      types = await site.hold(workflowEndpoints.nodeTypes);
    },
  });
  await expect.poll(names).toHaveLength(3);
  const missing = page.getByRole('img', { name: '這個節點類型不存在' });
  await expect.element(missing).not.toBeInTheDocument();
  await types.release();
  await expect.element(missing).toBeVisible();
  // One of these connections names an output and an input that its cards do not have. It is drawn at existing ones.
  expect(connectionCount()).toBe(2);
  const note = await page.getByTestId('sticky-note').findElement();
  expect(note.textContent).toBe('<img src="x"> 粗 [連結](http://x.test)');
  // Only the bold text was formatted. The image and the link must stay plain text and create no
  // elements.
  expect(note.querySelectorAll('img, a')).toHaveLength(0);
  await drag(note, card('constructor'));
});

test('opening a copy of a workflow shows all its cards, and closes an open question about a card of the first one', async () => {
  const { router } = await open({ others: [workflowRow('copy', '複本', { graph: GRAPH })] });
  const fitted = view();
  // Moves the view away from the fitted one. Without this, the comparison after the navigation
  // would pass even if nothing was fitted again.
  await page.getByRole('button', { name: '縮小' }).click();
  await expect.poll(view).not.toBe(fitted);
  await card('開始').click();
  expect(pickedCount()).toBe(1);
  await card('彙整').hover();
  await toolOf('彙整', '刪除').click();
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('確定要刪除「彙整」嗎？');

  await router.navigate('/workflow/copy');
  await expect.element(page.getByRole('heading', { level: 1 })).toHaveTextContent('複本');
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  // Both workflows hold the same graph, so showing all cards of the copy must give exactly the
  // first view.
  await expect.poll(view).toBe(fitted);
  expect(names()).toHaveLength(3);
  expect(pickedCount()).toBe(0);
});

test('an empty workflow is shown at the normal size, also after a large one', async () => {
  const far = { id: 'far', name: '很遠', type: 'wait', position: [8000, 0] } as const;
  const { router } = await open({
    graph: { nodes: [GRAPH.nodes[0]!, far] },
    others: [workflowRow('new', '新的', { graph: { nodes: [] } })],
  });
  // Makes sure that the large workflow was drawn smaller, or the last check would prove nothing.
  expect(view()).not.toContain('scale(1)');
  await router.navigate('/workflow/new');
  await expect.poll(view).toContain('scale(1)');
});

test('cards far outside of the view are hidden until the view is near them', async () => {
  const far = { id: 'far', name: '很遠', type: 'wait', position: [4000, 0] } as const;
  await open({ graph: { nodes: [GRAPH.nodes[0]!, far] } });
  await expect.element(card('很遠')).toBeVisible();
  // Zooms in on the middle of the canvas, where there is no card.
  for (let press = 0; press < 10; press += 1) await page.getByRole('button', { name: '放大' }).click();
  await expect.element(card('很遠')).not.toBeVisible();
  await page.getByRole('button', { name: '全部顯示' }).click();
  await expect.element(card('很遠')).toBeVisible();
});

test('a person with read access can change nothing', async () => {
  await open({ at: `/workflow/${SEEDED_WORKFLOWS.newBooks}`, seed: ['workflow'] });
  const before = placesOnPage();
  await plane().click({ button: 'right', position: { x: 300, y: 30 } });
  const rows = () => page.getByRole('menuitem').elements();
  // Selecting is no change, so it is the one entry that remains in the menu.
  await expect.poll(() => rows().map((row) => row.textContent)).toEqual(['全選']);
  await page.getByRole('menuitem', { name: '全選' }).click();
  expect(pickedCount()).toBe(before.length);
  await userEvent.keyboard('{Delete}{Shift>}{Alt>}t{/Alt}{/Shift}');
  const cards = page.getByTestId('node-card');
  await drag(cards.first(), cards.last());
  // The list covers every node, so a deletion, an addition or a move by the keys or the drag would
  // show here.
  expect(placesOnPage()).toEqual(before);
  await expect.element(page.getByRole('button', { name: '執行節點' })).not.toBeInTheDocument();
  await expect.element(page.getByText('尚未儲存')).not.toBeInTheDocument();
});
