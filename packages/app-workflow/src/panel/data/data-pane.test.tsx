/*
 * Tests the data pane on its own, in a small host that supplies its width, the selected view and
 * the store for dragging. The helper opens the pane and returns a function that swaps its props
 * later, which lets a test imitate a node that starts to run or new items that arrive. It also
 * collects the expressions that were dragged. The tests cover the table, JSON, structure and file
 * views, then search, pinning and editing, and finally very large data.
 */
import { CodeBox } from '@velmora/app-shared/code/code-box';
import type { PaneView } from '@velmora/core/workflow/node-data/pane-views';
import type { FilesByItem } from '@velmora/core/workflow/run/run-files';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expectBriefly } from '@velmora/test-kit/expect-briefly';
import { pickUp } from '@velmora/test-kit/mouse';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { DragPill } from '../drag-pill';
import { createFieldDrag } from '../field-drag';
import { FieldDragContext } from '../field-drag-context';
import { DataPane, type DataPaneProps } from './data-pane';

// The program loads it before a person can open this pane.
await CodeBox.preload();

/**
 * The two items differ on purpose: 交期 exists only in the second, 品項 only in the first. One value
 * looks like markup and must appear as plain text, and one has 300 characters so that it gets cut.
 */
const ORDERS = [
  {
    單號: 'A-2041',
    客戶: '晨星餐飲',
    金額: 48600,
    急件: true,
    品項: [{ 品號: 'TEA-012', 數量: 12 }],
    備註: '長'.repeat(300),
  },
  { 單號: 'A-2042', 客戶: '<b>北門店</b>', 金額: 900, 急件: false, 交期: '2026-10-12' },
];

/** Shows a pane with the width that it has in the window of a node. */
async function openPane(props: Partial<DataPaneProps> = {}, firstView: PaneView = 'table') {
  const carried: string[] = [];
  // Filled while the host renders, so it can be used only after the app has opened.
  const host = {} as { show(props: Partial<DataPaneProps>): void };
  function Host() {
    // A call to show replaces all earlier overrides and does not merge them. A test must repeat
    // what it wants to keep, such as the root; what it leaves out returns to the defaults below.
    // The selected view and the drag store have their own state and survive.
    const [more, show] = useState(props);
    host.show = show;
    const [view, setView] = useState(firstView);
    const [drag] = useState(() => {
      const store = createFieldDrag();
      // The store may notify many times during one drag. Comparing with the last entry leaves a
      // single one for each expression.
      store.subscribe(({ text }) => {
        if (text !== '' && carried.at(-1) !== text) carried.push(text);
      });
      return store;
    });
    return (
      <FieldDragContext value={drag}>
        <div className="h-[36rem] w-96">
          <DataPane
            title="輸入資料"
            itemLists={[ORDERS]}
            draggable
            view={view}
            onViewChange={setView}
            {...more}
          />
        </div>
        <DragPill />
      </FieldDragContext>
    );
  }
  const opened = await openApp({ app: <Host /> });
  const pane = page.getByRole('region', { name: '輸入資料' });
  return { ...opened, pane, carried, show: (next: Partial<DataPaneProps>) => host.show(next) };
}

it('shows items as a table, and a column can be dragged from any of its cells', async () => {
  const { pane, carried } = await openPane();
  await expect.element(pane.getByRole('columnheader', { name: '交期' })).toBeVisible();
  await expect.element(pane.getByText('<b>北門店</b>')).toBeVisible();

  // The drag starts at a cell, yet the expression names the column 客戶 and not the cell's value.
  const mouse = await pickUp(pane.getByText('晨星餐飲'));
  await mouse.moveTo(pane.getByText('輸入資料'));
  await expect.element(page.getByTestId('drag-pill')).toHaveTextContent('客戶');
  await mouse.release();
  expect(carried).toEqual(['{{ $json.客戶 }}']);

  // The name is matched in part, so the same locator finds the button both when it is cut to 22
  // characters and when it shows all 300.
  const long = pane.getByRole('button', { name: '長長長' });
  await expect.element(long).toHaveTextContent(`${'長'.repeat(22)}…`);
  await long.click();
  await expect.element(long).toHaveTextContent('長'.repeat(300));
  await expectAccessible();
});

it('shows more rows when it is scrolled down, even at the right end of a wide table', async () => {
  const items = Array.from({ length: 250 }, (_, at) => ({
    編號: at,
    說明: '長'.repeat(20),
    備註: '寬'.repeat(20),
  }));
  const { pane } = await openPane({ itemLists: [items] });
  const table = pane.getByRole('table');
  await expect.element(table).toBeVisible();
  // The table's parent is the element that scrolls.
  const box = (await table.findElement()).parentElement!;
  box.scrollTo({ left: 1000 });
  // 250 rows arrive in batches: 100, then 200, then the remaining 50. Each scroll keeps the box at
  // the right, so the end of the list must count as reached there too.
  for (const count of [100, 200, 250]) {
    await expect.poll(() => box.querySelectorAll('tbody tr').length).toBe(count);
    box.scrollTo({ left: 1000, top: box.scrollHeight });
  }
});

it('one search filters the table, the JSON and the fields, but the copy button copies all items', async () => {
  const root = "$('取資料').item.json";
  const { pane, copied, carried, show } = await openPane({ root });
  await pane.getByRole('button', { name: '搜尋資料' }).click();
  // The spaces around the word and its lower case must not matter: it still finds TEA-012, which
  // lies inside the list 品項 of the first order.
  await userEvent.keyboard(' tea ');
  await expect.element(pane.getByRole('status')).toHaveTextContent('找到 1 筆，共 2 筆');
  await expect.element(pane.getByText('A-2042')).not.toBeInTheDocument();

  await pane.getByRole('button', { name: 'JSON' }).click();
  await expect.element(pane.getByText('"TEA-012"')).toBeVisible();
  await expect.element(pane.getByText('"A-2042"')).not.toBeInTheDocument();
  await expectBriefly(pane.getByRole('button', { name: '已複製' }), () =>
    pane.getByRole('button', { name: '複製全部資料' }).click(),
  );
  // The search hides one order at this moment, but the copied text has both.
  expect(JSON.parse(copied[0]!)).toEqual(ORDERS);
  show({ root, truncated: true });
  await expect.element(pane.getByText('只儲存了前面一部分項目')).toBeVisible();

  const mouse = await pickUp(pane.getByText('"品號":'));
  await mouse.moveTo(pane.getByText('輸入資料'));
  await expect.element(page.getByTestId('drag-pill')).toHaveTextContent('品號');
  await mouse.release();
  // A key inside a list gives the full path, with the position in the list and the given root in
  // place of $json.
  expect(carried).toEqual(["{{ $('取資料').item.json.品項[0].品號 }}"]);

  await pane.getByRole('button', { name: '結構' }).click();
  await expect.element(pane.getByRole('listitem')).toHaveLength(3);
  await pane.getByRole('button', { name: '關閉搜尋' }).click();
  await expect.element(pane.getByText('急件')).toBeVisible();
  await expectAccessible();
});

it('pins typed items for the open output, and nothing before the items are read', async () => {
  const acts: unknown[] = [];
  // The first output is empty and the second has two items. Only the first has a name, so the
  // other is called 輸出線 2.
  const acting: Partial<DataPaneProps> = {
    itemLists: [[], ORDERS],
    outputNames: ['真'],
    draggable: false,
    onPin: () => acts.push('pin'),
    onEdit: (items, output) => acts.push([items, output]),
  };
  const { pane, show } = await openPane({ ...acting, loading: true });
  for (const name of ['編輯輸出資料', '釘選這些資料'])
    await expect.element(pane.getByRole('button', { name })).toBeDisabled();
  await expect.element(pane.getByText('載入中…')).toBeVisible();

  // Leaving out the loading prop ends the loading state.
  show(acting);
  // The first output with items is open.
  await expect
    .element(pane.getByRole('button', { name: '輸出線 2 (2 筆)' }))
    .toHaveAttribute('aria-pressed', 'true');
  await pane.getByRole('button', { name: '釘選這些資料' }).click();
  await pane.getByRole('button', { name: '編輯輸出資料' }).click();
  const box = pane.getByRole('textbox', { name: '輸出資料 JSON' });
  await expect.element(box).toHaveFocus();
  // Empties the editor, so that saving is refused with a message and the editor stays open.
  await userEvent.keyboard('{Control>}a{/Control}{Backspace}');
  await pane.getByRole('button', { name: '儲存' }).click();
  await expect.element(pane.getByRole('alert')).toHaveTextContent('內容是空的');
  await box.click();
  // A doubled opening brace types a single one, so the editor receives {"json": {"a": 1}}. One
  // object without a list around it is accepted and saved as the item {a: 1}.
  await userEvent.keyboard('{{"json": {{"a": 1}}');

  // Meanwhile the node runs.
  show({ ...acting, itemLists: [[], []], loading: true });
  await expect.element(pane.getByRole('button', { name: '儲存' })).toBeDisabled();
  // While the items are being read, no output is called empty.
  await expect.element(pane.getByRole('button', { name: '輸出線 2', exact: true })).toBeVisible();
  // The items have moved to the first output, but the output that was open stays open, although it
  // is now empty.
  show({ ...acting, itemLists: [ORDERS, []] });
  await expect
    .element(pane.getByRole('button', { name: '輸出線 2 (0 筆)' }))
    .toHaveAttribute('aria-pressed', 'true');
  await pane.getByRole('button', { name: '真 (2 筆)' }).click();
  await pane.getByRole('button', { name: '儲存' }).click();
  // The typed text survived the new props and the change of output. It is saved for output 0, the
  // one open at the time of saving, and not for the one where editing began.
  expect(acts).toEqual(['pin', [[{ a: 1 }], 0]]);
  await expect.element(box).not.toBeInTheDocument();
});

it('lists files only if an item has one', async () => {
  const file = {
    id: 'f',
    fileName: '報價.pdf',
    mimeType: 'application/pdf',
    fileExtension: 'pdf',
    fileSize: '',
    bytes: 2048,
  };
  // The outer list is per output, the inner one per item. The first item has no file, so the only
  // section is the one for item 2.
  const files: FilesByItem[] = [[null, { 附件: file }]];
  const { pane, show } = await openPane({ files }, 'files');
  await expect
    .element(pane.getByRole('region', { name: '第 2 筆' }))
    .toHaveTextContent('附件報價.pdfapplication/pdf2.0 KB');
  await expectAccessible();

  // This is the width in the run panel of a window with 1,280 pixels.
  (await pane.findElement()).parentElement!.style.width = '248px';
  await expect.element(pane.getByRole('heading', { name: '輸入資料' })).toBeInViewport();
  // The files button is the last view, so it is the first to be pushed out of a narrow bar.
  await expect.element(pane.getByRole('button', { name: '檔案' })).toBeInViewport({ ratio: 0.9 });

  const many = Object.fromEntries(Array.from({ length: 3000 }, (_, at) => [`檔案 ${at}`, file]));
  show({ files: [[many]] });
  await expect.element(pane.getByText('檔案 0', { exact: true })).toBeVisible();
  // Scrolling has not happened yet, so only a part of the 3,000 lines may exist.
  expect(pane.getByRole('listitem').elements().length).toBeLessThan(500);

  // The files view was open and is no longer offered, so the pane has to fall back to another
  // view.
  show({ files: [] });
  await expect.element(pane.getByRole('button', { name: '結構' })).toHaveAttribute('aria-pressed', 'true');
  await expect.element(pane.getByRole('button', { name: '檔案' })).not.toBeInTheDocument();
});

it('shows the start of an item of ten megabytes, and of one with 5,000 levels', async () => {
  let deep: unknown = 'bottom';
  // Each round wraps the value once more, which puts the word "bottom" under 5,000 objects. Code
  // that calls itself for each level could run out of stack here.
  for (let level = 0; level < 5000; level += 1) deep = { deeper: deep };
  const items = [{ text: '字'.repeat(10_000_000), deep, list: Array(300_000).fill(1) }];
  const { pane, copied } = await openPane({ itemLists: [items], onPin() {} });
  await expect.element(pane.getByRole('columnheader', { name: 'deep' })).toBeVisible();
  await pane.getByRole('button', { name: '字字字' }).click();
  await pane.getByRole('button', { name: '結構' }).click();
  await expect.element(pane.getByText('欄位太多')).toBeVisible();
  await pane.getByRole('button', { name: 'JSON' }).click();
  await expect.element(pane.getByText('資料太長')).toBeVisible();

  await pane.getByRole('button', { name: '複製全部資料' }).click();
  // The views stop early, but copying does not: the text is longer than ten million characters and
  // reaches the deepest value.
  await expect.poll(() => copied[0]?.length).toBeGreaterThan(10_000_000);
  expect(copied[0]).toContain('"bottom"');
  await pane.getByRole('button', { name: '釘選這些資料' }).click();
  // The callback passed in does nothing, so this refusal comes from the pane itself.
  await expect.element(pane.getByRole('alert')).toHaveTextContent('資料包了太多層，不能釘選。');
});
