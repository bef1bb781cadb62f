/*
 * Tests the sort menu in a real browser on the dataset page, once for sorting and once for
 * grouping. Actions go through the menu, while results are read from the rows, the lines of the
 * menu and the stores that `openDatasetPage` returns. Each test is one long sequence, so its later
 * counts depend on the picks before them.
 */
import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { useDatasetOrder } from '@velmora/hooks/dataset/use-dataset-view';
import { openDatasetPage } from '@velmora/test-kit/custom-data/open-dataset-page';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { pickUp } from '@velmora/test-kit/mouse';
import { expect, test } from 'vitest';
import { page, userEvent, type Locator } from 'vitest/browser';
import { PageSortMenu } from './page-sort-menu';

/**
 * Groups by the field of the shown order, so the menu lists groups as soon as a Group Field is
 * picked.
 */
function Bar({ stores }: { stores: DatasetStores }) {
  const order = useDatasetOrder(stores);
  return (
    <header className="flex justify-end gap-2 border-b border-line p-2.5">
      <PageSortMenu stores={stores} order={order} groupedBy={order.groupField} />
    </header>
  );
}

const menu = page.getByRole('dialog', { name: '排序' });
const opener = page.getByRole('button', { name: '排序' });
const line = (name: string) => menu.getByRole('combobox', { name, exact: true });
const clear = menu.getByRole('button', { name: '清除排序' });

async function pick(control: Locator, choice: string) {
  await control.click();
  await page.getByRole('option', { name: choice }).click();
}

test('rows are sorted by several fields, in the order to which these are dragged', async () => {
  const { stores, titles } = await openDatasetPage(Bar);
  // Lists the directions in use. A line that does not sort has null, which `flatMap` turns into
  // nothing.
  const sorted = () => stores.sort.lines().flatMap((each) => each.direction ?? []);
  await opener.click();
  await expect.element(menu.getByRole('group', { name: '排序' })).toHaveFocus();
  await expect.element(clear).toBeDisabled();

  await pick(line('定價'), '由大到小');
  await expect.poll(() => titles()[0]).toBe('潮間帶');
  await pick(line('書區'), '依選項順序');
  // The same pick a second time must leave the direction as it is and not switch it off.
  await pick(line('書區'), '依選項順序');
  // The titles with the price as first field, kept to show that dragging changes the rows.
  const byPrice = titles();

  const lines = () => [...document.querySelectorAll('[data-test=sort-line]')];
  const grip = (await line('書區').findElement()).closest('li')!.querySelector('[draggable=true]')!;
  const drag = await pickUp(grip);
  // Passes over the second line first, then the upper quarter of the first one, where the drop
  // marker has to be on the top side.
  await drag.moveTo(lines()[1]!, 0.75);
  await drag.moveTo(lines()[0]!, 0.25);
  // Waits for the marker, so that the drop happens only after the page has taken in the last move.
  await expect.poll(() => lines()[0]!.querySelector('[data-side=top]')).not.toBeNull();
  await drag.release();
  await expect.poll(() => lines()[0]!.textContent).toContain('書區');
  // 書區 now comes before 定價, so the price only orders books within the same 書區.
  await expect.poll(titles).not.toEqual(byPrice);
  await expectAccessible();

  // With 定價 and 書區 these three make five, the maximum. A field that does not sort yet is then
  // locked, while one in use can still be set to 「不排序」.
  for (const name of ['標題', '作者', '介紹頁']) await pick(line(name), '由 A 到 Z');
  await expect.element(menu.getByText('最多依 5 個欄位排序')).toBeVisible();
  await expect.element(line('選書人')).toBeDisabled();
  await pick(line('介紹頁'), '不排序');
  await expect.element(line('選書人')).toBeEnabled();
  // Five fields less 介紹頁 leaves four.
  expect(sorted()).toHaveLength(4);

  await clear.click();
  await expect.element(menu.getByRole('group', { name: '排序' })).toHaveFocus();
  // Clearing removes the directions but keeps the dragged order, so 書區 is still the first line.
  expect([sorted(), lines()[0]!.textContent]).toEqual([[], expect.stringContaining('書區')]);
  await userEvent.keyboard('{Escape}');
  await expect.element(menu).not.toBeInTheDocument();
  await expect.element(opener).toHaveFocus();
});

test('rows are grouped by a field, and a group stays hidden until another field is picked', async () => {
  const { stores } = await openDatasetPage(Bar);
  await opener.click();
  const field = menu.getByRole('combobox', { name: '群組欄位' });
  await pick(field, '書區');
  const names = () =>
    [...document.querySelectorAll('[data-test=sort-menu-group]')].map(({ textContent }) => textContent);
  // The group of rows without a value is listed too, after the options.
  await expect.poll(names).toEqual(['海洋', '地方誌', '童書', '旅行', '未填']);
  await pick(menu.getByRole('combobox', { name: '群組排序' }), '依選項倒序');
  await expect.poll(() => names()[0]).toBe('旅行');

  await menu.getByRole('button', { name: '隱藏這個群組' }).first().click();
  // The button keeps its place and focus and only changes its name, so pressing it again would
  // undo the step.
  await expect.element(menu.getByRole('button', { name: '顯示這個群組' })).toHaveFocus();
  await menu.getByText('隱藏空的群組').click();
  expect(stores.sort.grouping()).toMatchObject({
    order: 'desc',
    hideEmpty: true,
    hidden: [expect.any(String)],
  });
  await expectAccessible();

  await pick(field, '選書人');
  // A hidden group and a reversed order mean nothing for another field, so both start anew.
  expect(stores.sort.grouping()).toMatchObject({ order: 'asc', hidden: [] });
  await expect.poll(names).toContain('吳思穎');
  await pick(field, '不使用');
  // Without a Group Field the controls for order and empty groups go away as well.
  await expect.element(menu.getByText('隱藏空的群組')).not.toBeInTheDocument();
});
