/*
 * Tests in a real browser that rows stay where they are while a person works on them, and that no
 * input or upload is lost when the data changes meanwhile. `openOrders` prepares 14 unpaid orders
 * that are sorted, grouped or filtered. The tests then change rows on the page and through the
 * services, as a colleague would, and compare ids or pixel positions from before and after. The
 * helpers read the page anew on each call, so a list kept in a variable is a snapshot.
 */
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { openGrid } from '@velmora/test-kit/custom-data/open-grid';
import { passTime, passTimeUntil, stopTime } from '@velmora/test-kit/pass-time';
import { expect, test } from 'vitest';
import { commands, page, userEvent } from 'vitest/browser';
import DatasetApp from '../dataset-app';

/**
 * `exact` is needed because a name would otherwise also match buttons that merely contain it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * The box that holds the field must be open already. `openOrders` opens it before it calls one of
 * the arrangements.
 */
const pick = async (field: string, choice: string) => {
  await page.getByRole('combobox', { name: field, exact: true }).click();
  await page.getByRole('option', { name: choice, exact: true }).click();
};

/**
 * All rows start with 已付訂金 false, so the filter keeps all 14 and the grouping gives one group.
 * Checking that box therefore takes a row out of the filter or into another group.
 */
const ARRANGEMENTS = {
  sorted: () => pick('金額', '由小到大'),
  grouped: () => pick('群組欄位', '已付訂金'),
  filtered: () => pick('已付訂金', '否'),
};

/**
 * Row 1 has the amount 1 and the note "1 號", and so on up to 14. Ascending order by 金額 is thus the
 * order of creation.
 */
async function openOrders(arrangement: keyof typeof ARRANGEMENTS) {
  const grid = await openGrid(DatasetApp, {
    fields: { 已付訂金: { type: 'checkbox' }, 金額: { type: 'number' }, 備註: { type: 'string' } },
    rows: Array.from({ length: 14 }, (_, at) => ({
      title: `第 ${at + 1} 筆`,
      values: { 金額: at + 1, 備註: `${at + 1} 號`, 已付訂金: false },
    })),
  });
  await grid.connect();
  await expect.element(page.getByTestId('row-line').first()).toBeVisible();
  // The choice of the group field is in the same box as the sorting, so just the filter needs
  // another button.
  await button(arrangement === 'filtered' ? '篩選' : '排序').click();
  await ARRANGEMENTS[arrangement]();
  await userEvent.keyboard('{Escape}');
  // The rows leave the screen until their groups are read.
  if (arrangement === 'grouped')
    await expect.element(page.getByTestId('group-heading').first()).toBeVisible();
  // The tests take ids and positions right after this, so all 14 lines must be on the page first.
  await expect.poll(() => linesShown().length).toBe(14);
  return grid;
}

/** Presses whatever is at this point now, as a person does who does not look again. */
async function pressPlace({ x, y }: { x: number; y: number }) {
  // The command takes fractions of the window, not pixels: x = 400 in a window 1600 wide becomes
  // 0.25.
  await commands.moveMouse(x / innerWidth, y / innerHeight, 2);
  await commands.setMouseButton('down');
  await commands.setMouseButton('up');
}

const linesShown = () => page.getByTestId('row-line').elements() as HTMLElement[];
const idsShown = () => linesShown().map(({ dataset }) => dataset.rowId!);

test.each([
  ['sorted', '金額'],
  ['grouped', '已付訂金'],
  ['filtered', '已付訂金'],
] as const)(
  'in a %s grid, ten rows can be changed one after another, also while a colleague changes them',
  async (arrangement, changed) => {
    const { site, columnIdOf, fieldIds, stored } = await openOrders(arrangement);
    const { customData } = site.services;
    const before = idsShown();
    // Gives a point 20 pixels from the left edge of the cell, halfway down. A cell at left 300 and
    // top 200 with a height of 40 gives (320, 220).
    const placeOf = (line: number, column: string) => {
      const cell = linesShown()[line]!.querySelector(`[data-column="${columnIdOf(column)}"]`)!;
      const { left, top, height } = cell.getBoundingClientRect();
      return { x: left + 20, y: top + height / 2 };
    };
    // All places are measured once, before the first change. If a row moved during the loop, a
    // later press would land on another row and the checks of the stored values would fail.
    const places = before.map((_, line) => placeOf(line, changed));
    const noteOfThird = placeOf(2, '備註');
    stopTime();

    for (let line = 0; line < 10; line++) {
      await pressPlace(places[line]!);
      // From the second round on, the colleague has already put a three-digit amount in this row,
      // hence three Backspaces. In round 1, 500 is deleted and 99 is typed. For the checkbox
      // fields, the press alone is the change.
      if (changed === '金額') await userEvent.keyboard(`{Backspace>3/}${100 - line}`);
      // The colleague's change also moves the next row.
      await customData.edit(before[line + 1]!, { values: { 金額: 500 - line, 備註: `同事 ${line}` } });
      // Each poll lets another 100 ms pass before it reads the text, so the page gets time to
      // fetch the colleague's change.
      const isRead = async () => {
        await passTime(100);
        return linesShown()[line + 1]!.textContent;
      };
      await expect.poll(isRead).toContain(`同事 ${line}`);
      expect(idsShown()).toEqual(before);
    }
    // The third row got its note in round 1, so it reads "同事 1". The typed words must be added to
    // that text, not to the older "3 號".
    await pressPlace(noteOfThird);
    await userEvent.keyboard('，請回電{Enter}');
    await expect
      .poll(async () => (await stored(before[2]!)).values[fieldIds['備註']!])
      .toEqual(['同事 1，請回電']);
    // Typed amounts are 91 to 100. The eleventh row has 491 from the colleague and the rest have
    // 12 to 14, so all of these count as not changed. A missing value gives `NaN` or `undefined`,
    // which is also false.
    const isChanged = async (id: string) => {
      const [value] = (await stored(id)).values[fieldIds[changed]!] ?? [];
      return changed === '金額' ? Number(value) <= 100 && Number(value) > 90 : value === true;
    };
    // Exactly the first ten must be changed. This also shows that the colleague's edits did not
    // undo what the person did.
    expect(await Promise.all(before.map(isChanged))).toEqual(before.map((_, line) => line < 10));

    // Once the person has gone on, the rows take their true order.
    await userEvent.hover(page.getByRole('heading', { level: 1 }));
    // The pointer has left the rows, and only now is time passed without any action. The order
    // must then differ from the one held during the loop.
    await passTime(6000);
    await expect.poll(idsShown).not.toEqual(before);
  },
);

test('a new row that the filter leaves out stays until the person has gone on', async () => {
  const { connect } = await openOrders('filtered');
  await connect();
  await button('新增資料').click();
  await page.getByRole('textbox', { name: '標題' }).click();
  await userEvent.keyboard('急件');
  // The filter shows rows where this box is not checked, so from here on the new row no longer
  // matches it.
  await page.getByRole('dialog').getByRole('checkbox', { name: '已付訂金' }).click();
  await expect.element(page.getByTestId('row-save-hint')).toHaveTextContent('已儲存');
  await button('關閉').click();
  // A locator is looked up again on each use, so the same one can show that the row is there and
  // later that it is gone.
  const line = page.getByRole('row').filter({ hasText: '急件' });
  await expect.element(line).toBeVisible();
  await userEvent.hover(page.getByRole('heading', { level: 1 }));
  await passTimeUntil(() => line.elements().length === 0);
});

test('text typed in a row that a colleague deletes stays in its input, and can be copied afterwards', async () => {
  const { site, rowIds, tableId, copied, face } = await openOrders('sorted');
  // This is the row whose note is "1 號", the start of the text expected at the end.
  const [rowId] = rowIds;
  await face(rowId!, '備註').click();
  await userEvent.keyboard('，等我');
  await site.tables.customRows.remove(rowId!);
  // The row was removed directly in the tables. Setting the table's change mark is what lets the
  // open page notice it.
  await site.tables.custom_table_change_marks.patch(tableId, { rows_changed_at: new Date().toISOString() });
  // The count falls from 14 to 13. Waiting for it proves that the page knows of the deletion
  // before typing goes on.
  await expect.element(page.getByTestId('row-count')).toHaveTextContent(`共 ${rowIds.length - 1} 列`);
  await passTime(60_000);
  // Typed without pressing the cell again, so it arrives only if the same input has kept the focus
  // for the whole minute.
  await userEvent.keyboard('寫完');
  await expect.element(page.getByTestId('cell-editor').getByRole('textbox')).toHaveValue('1 號，等我寫完');
  await userEvent.keyboard('{Enter}');
  await button('複製內容').click();
  await expect.poll(() => copied).toEqual(['1 號，等我寫完']);
});

test('in a scrolled grid, the row under the pointer stays there when rows are added and removed above', async () => {
  // The newest rows are at the top, as the order check at the end shows. Added rows therefore come
  // in above the scrolled view.
  const { site, connect, tableId, rowIds, scrollBox } = await openGrid(DatasetApp, { rows: 80 });
  await connect();
  await expect.element(page.getByTestId('row-line').first()).toBeVisible();
  await userEvent.hover(scrollBox());
  await userEvent.wheel(scrollBox(), { delta: { y: 1500 } });
  await expect.poll(() => scrollBox().scrollTop).toBe(1500);
  // After scrolling, the browser may update the hovered element a little later, so the row is
  // taken only once there is one.
  await expect.poll(() => document.querySelector('[data-row-id]:hover')).not.toBeNull();
  const row = document.querySelector<HTMLElement>('[data-row-id]:hover')!;
  // Measures the same element each time. If the grid replaced it, the detached element would
  // report 0 and the test would fail. Rounding ignores parts of a pixel.
  const topNow = () => Math.round(row.getBoundingClientRect().top);
  const top = topNow();
  await passTime(6000);

  const { customData } = site.services;
  await customData.addRow(tableId, { title: '新的一筆' });
  await customData.addRow(tableId, { title: '新的兩筆' });
  // Only a change of an existing row is reported to open pages.
  await customData.edit(rowIds[0]!, { title: '改名' });
  await expect.element(page.getByTestId('row-count')).toHaveTextContent('共 82 列');
  await expect.poll(topNow).toBe(top);
  // These are the newest three of the first 80 rows, so they too are above the view. The count
  // goes from 82 to 79.
  const [first, second, third] = rowIds.toReversed();
  for (const id of [first!, second!, third!]) await site.tables.customRows.remove(id);
  await customData.edit(rowIds[0]!, { title: '又改名' });
  await expect.element(page.getByTestId('row-count')).toHaveTextContent('共 79 列');
  await expect.poll(topNow).toBe(top);
  // The two added rows are left out because their ids are not in `rowIds`. The others must still
  // be newest first.
  const order = idsShown().filter((id) => rowIds.includes(id));
  expect(order).toEqual(rowIds.toReversed().filter((id) => order.includes(id)));
});

test('a picture is not lost if the group of its row is changed while it is being uploaded', async () => {
  const { site, stored, fieldIds } = await openGrid(DatasetApp, {
    fields: { 已付訂金: { type: 'checkbox' }, 收據: { type: 'picture' } },
    rows: ['甲', '乙', '丙'].map((title) => ({ title, values: { 已付訂金: false } })),
  });
  await button('排序').click();
  await ARRANGEMENTS.grouped();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByTestId('group-heading').first()).toBeVisible();
  const [first, second, third] = idsShown();
  const line = page.getByTestId('row-line').first();
  await line.getByRole('button', { name: '選擇圖片' }).click();
  // Holds back the request that finishes the upload until `release` below, so that the row changes
  // while the picture is still on its way.
  const upload = await site.hold(assetEndpoints.finishUpload);
  const picker = await page.getByRole('dialog', { name: '選擇圖片' }).findElement();
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 20"/>';
  const receipt = new File([drawing], '收據.svg', { type: 'image/svg+xml' });
  await userEvent.upload(picker.querySelector('input[type=file]')!, receipt);
  await upload.arrived();

  await line.getByRole('checkbox').last().click();
  // Takes the pointer off the row, which would otherwise keep its place.
  await button('排序').hover();
  await expect.poll(async () => (await stored(first!)).values[fieldIds.已付訂金!]).toEqual([true]);
  // The third row serves as a signal. It starts below the second one and passes it only when the
  // grid has really regrouped.
  await site.services.customData.edit(third!, { values: { 已付訂金: true } });
  // Once this row has come into its new group, the first one may move too.
  await passTimeUntil(() => idsShown().indexOf(third!) < idsShown().indexOf(second!));
  // Only now can the upload finish. The file name must still reach the first row, whatever
  // happened to its line meanwhile.
  await upload.release();
  await expect.poll(async () => JSON.stringify(await stored(first!))).toContain('收據.svg');
});

test('in a grouped grid that is not scrolled, the row under the pointer stays there while a row comes to a group above', async () => {
  const { site } = await openOrders('grouped');
  const { customData } = site.services;
  const [first, , third, , fifth] = idsShown();
  const pay = (id: string) => customData.edit(id, { values: { 已付訂金: true } });
  await pay(first!);
  await expect.poll(() => page.getByTestId('group-heading').elements()).toHaveLength(2);
  // The group of paid rows is above the other one, so the first row is still first, now under its
  // own heading.
  expect(idsShown().indexOf(first!)).toBe(0);

  // Looks for the line by its row id each time, because its index changes when a row above it
  // comes or goes.
  const line = () => linesShown().find(({ dataset }) => dataset.rowId === third)!;
  const topNow = () => line().getBoundingClientRect().top;
  await userEvent.hover(line());
  await passTime(6000);
  const top = topNow();
  stopTime();
  // This would add a line to the upper group and push the hovered third row down if it were drawn
  // at once.
  await pay(fifth!);
  // The new note shows when the page has read the changes. Without such a sign, the position could
  // be compared too early and the test would pass for no reason.
  await customData.edit(third!, { values: { 備註: '同事看過' } });
  const isRead = async () => {
    await passTime(100);
    return line().textContent;
  };
  await expect.poll(isRead).toContain('同事看過');
  expect(topNow()).toBe(top);

  await passTime(6000);
  await expect.poll(idsShown).toEqual(expect.arrayContaining([fifth]));
  // The upper group then holds the first and the fifth row, so the fifth has index 0 or 1.
  await expect.poll(() => idsShown().indexOf(fifth!)).toBeLessThan(2);
});
