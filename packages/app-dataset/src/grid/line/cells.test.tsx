/*
 * Tests in a real browser how cells are edited: when an input opens and closes, which requests are
 * sent, and what becomes of typed text when a save fails or a field changes. Most tests start with
 * `openOrders`, which opens a small grid and adds helpers to press a cell, read its shown text and
 * list what was saved. Those lists cover the whole test, so a later check must count the earlier
 * saves too.
 */
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { requiredEmptyWords } from '@velmora/core/dataset/grid-words';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { openGrid } from '@velmora/test-kit/custom-data/open-grid';
import { compose, endComposing, pressEnterInComposition } from '@velmora/test-kit/input-method';
import { pickUp } from '@velmora/test-kit/mouse';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SEEDED_VIEWS } from '../../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import DatasetApp from '../../dataset-app';

/**
 * The first row has both values, the second a text of 500 characters and no number. `setting` is
 * spread last, so it can replace the fields or rows, but the first text must still appear for the
 * wait below.
 */
async function openOrders(setting: Partial<Parameters<typeof openGrid>[1]> = {}) {
  const grid = await openGrid(DatasetApp, {
    fields: { 備註: { type: 'string' }, 金額: { type: 'number' } },
    rows: [
      { title: '甲', values: { 備註: '舊的備註', 金額: 12 } },
      { title: '乙', values: { 備註: '很長的備註'.repeat(100) } },
    ],
    ...setting,
  });
  await expect.element(page.getByText('舊的備註')).toBeVisible();
  const { site, rowIds, face } = grid;
  const sent = async (endpoint: { method: string; path: string }) =>
    (await site.askedFor(endpoint)).map(({ body }) => body);
  return {
    ...grid,
    box: page.getByTestId('cell-editor'),
    control: page.getByTestId('cell-editor').getByRole('textbox'),
    open: (row: number, name: string) => face(rowIds[row]!, name).click(),
    shown: async (row: number, name: string) => (await face(rowIds[row]!, name).findElement()).textContent,
    titleSaves: async () => (await sent(rowEndpoints.update)).map(({ title }) => title),
    // Drops the field ids and flattens the values, so a request that saves one field adds one
    // item.
    valueSaves: async () =>
      (await sent(rowEndpoints.saveValues)).flatMap(({ values }) => Object.values(values as object)),
  };
}

test('the Enter that ends a composition keeps the input open, and the next one sends one request', async () => {
  const { open, box, control, titleSaves, face, rowIds, shown } = await openOrders();
  await open(0, 'title');
  await expect.element(control).toHaveFocus();
  // The caret starts behind 甲, so the composed 院 gives 甲院. The Enter inside the composition is
  // skipped by `isImeKey` in the control, which would otherwise close the input here.
  await compose('ㄩㄢˋ');
  await pressEnterInComposition();
  await endComposing('院');
  await expect.element(control).toHaveValue('甲院');
  await userEvent.keyboard('{Enter}');
  await expect.element(box).not.toBeInTheDocument();
  await expect.element(face(rowIds[0]!, 'title')).toHaveFocus();
  expect(await shown(0, 'title')).toBe('甲院');
  await expect.poll(titleSaves).toEqual(['甲院']);

  // A cell that was only opened sends nothing, because that would undo a colleague's change. The key before Enter shows
  // that this is no second press of the Enter that has closed the cell.
  await userEvent.keyboard('{Shift}{Enter}');
  await expect.element(control).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await open(1, 'title');
  await userEvent.keyboard('二{Escape}');
  // Escape saves what was typed, just as Enter does. The list has two items and not three, which
  // proves that the title opened and closed without typing sent nothing.
  await expect.poll(titleSaves).toEqual(['甲院', '乙二']);

  await open(1, '備註');
  await expect.element(control).toHaveFocus();
  // The caret is at the end, which must be visible.
  expect((await control.findElement()).scrollTop).toBeGreaterThan(0);
});

test('an input keeps its text while a colleague changes its row, and while saving another cell fails', async () => {
  const { open, control, site, connect, rowIds, shown, valueSaves, titleSaves } = await openOrders();
  // The save is held back so that the next input is already open, with text in it, when the
  // failure arrives. Opening the title is what closes the first input and starts its save.
  const failing = await site.hold(rowEndpoints.saveValues);
  await site.disturb({ path: rowEndpoints.saveValues.path, answer: { status: 500 }, times: 1 });
  await open(0, '備註');
  await userEvent.keyboard('，新的');
  await open(0, 'title');
  await userEvent.keyboard('打到一半');
  await failing.release();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await expect.element(control).toHaveValue('甲打到一半');
  // The failed change is dropped, so the cell falls back to the stored text.
  await expect.poll(() => shown(0, '備註')).toBe('舊的備註');

  await connect();
  await site.services.customData.edit(rowIds[0]!, { values: { 備註: '同事寫的' } });
  await expect.poll(() => shown(0, '備註')).toBe('同事寫的');
  await userEvent.keyboard('，寫完了{Enter}');
  await expect.poll(titleSaves).toEqual(['甲打到一半，寫完了']);
  // The single item is the save that failed. It is not sent again, and saving the title does not
  // carry the old text along, so the colleague's value survives.
  expect(await valueSaves()).toEqual(['舊的備註，新的']);
  await expect
    .poll(() => Promise.all([shown(0, 'title'), shown(0, '備註')]))
    .toEqual(['甲打到一半，寫完了', '同事寫的']);
});

test.each(['removed', 'retyped'])(
  'text typed in a cell whose field is %s meanwhile can be copied, and the input of a retyped one stays',
  async (how) => {
    const { open, control, site, connect, rowIds, copied } = await openOrders();
    await connect();
    await open(0, '備註');
    await userEvent.keyboard('！打了很久的字');
    await expect.element(control).toHaveValue('舊的備註！打了很久的字');
    // The table is found through the row, since the fields are patched directly in the tables
    // below.
    const { tableId } = (await site.tables.customRows.get(rowIds[0]!))!;
    const { fields } = (await site.tables.customTables.get(tableId))!;
    await site.tables.customTables.patch(tableId, {
      fields: fields.flatMap((field) => {
        // With `flatMap`, an empty list removes the field and a list of one replaces it. The
        // retyped field keeps its other properties, so it is still the same field under a new name
        // and type.
        if (field.name !== '備註') return [field];
        return how === 'removed' ? [] : [{ ...field, name: '數量', type: 'number' as const }];
      }),
    });
    await site.tables.custom_table_change_marks.patch(tableId, {
      fields_changed_at: new Date().toISOString(),
    });
    // Only the retyped field still has an input to type in. For the removed one, the error must
    // appear without another key.
    if (how === 'retyped') {
      await expect.element(page.getByText('數量').first()).toBeVisible();
      await userEvent.keyboard('，寫完了{Enter}');
    }
    // The pattern accepts any name in the brackets, because the field has been renamed or is gone.
    await expect.element(page.getByTestId('dataset-error-line')).toHaveTextContent(/「.*」沒有儲存/);
    await page.getByRole('button', { name: '複製內容' }).click();
    const rest = how === 'retyped' ? '，寫完了' : '';
    await expect.poll(() => copied).toEqual([`舊的備註！打了很久的字${rest}`]);
  },
);

test('Tab closes an input, a title keeps no line breaks, and text that is not a number is not saved', async () => {
  const { open, box, control, valueSaves, titleSaves, shown } = await openOrders();
  await open(0, '備註');
  // Shift+Enter adds a line because this kind keeps line breaks, and Tab closes the input and
  // saves. The cell then shows only the first line, as it does not wrap.
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}第二行{Tab}');
  await expect.element(box).not.toBeInTheDocument();
  await expect.poll(valueSaves).toEqual(['舊的備註\n第二行']);
  expect(await shown(0, '備註')).toBe('舊的備註');

  await open(0, 'title');
  // A title ignores Shift+Enter: no line is added, and the input stays open.
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}');
  await expect.element(control).toHaveValue('甲');
  const pasted = new DataTransfer();
  pasted.setData('text/plain', '一\n二');
  await userEvent.keyboard('{Home}');
  // The inserted break becomes a space, and the caret is put back at 3, behind 二. The next
  // character shows this: 乙 lands before 甲 and not at the end.
  document.execCommand('insertText', false, '一\n二');
  await expect.element(control).toHaveValue('一 二甲');
  await userEvent.keyboard('乙{Enter}');
  await expect.poll(titleSaves).toEqual(['一 二乙甲']);

  await open(0, '金額');
  // The text `12e` is no valid number, so closing discards the draft instead of saving it.
  await userEvent.keyboard('e{Enter}');
  await expect.element(box).not.toBeInTheDocument();
  await open(0, '金額');
  await userEvent.keyboard('{Control>}a{/Control}480{Enter}');
  // The first item is the text saved above. Only 480 may follow, as a number, which proves that
  // the invalid text sent nothing.
  await expect.poll(async () => (await valueSaves()).slice(1)).toEqual([480]);
});

test('a required cell that was cleared gets its value back, and the input that the same press opened stays', async () => {
  const { open, control, shown, valueSaves } = await openOrders({ required: ['備註'] });
  await open(0, '備註');
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  await expect.element(page.getByTestId('cell-editor').getByTestId('cell-required-flagged')).toBeVisible();
  // This one press closes the empty required cell and opens another. The notice about the first
  // must not take the second input away.
  await open(1, 'title');
  await expect.element(page.getByText(requiredEmptyWords('備註'))).toBeVisible();
  await expect.element(control).toHaveValue('乙');
  // The old text is back and no request was sent, so an emptied required value never leaves the
  // browser.
  expect([await shown(0, '備註'), await valueSaves()]).toEqual(['舊的備註', []]);
});

test('a press below a tall cell reaches the cell on which it started, although the tall one closes', async () => {
  const tags = Array.from({ length: 12 }, (_, at) => `第 ${at + 1} 個標籤`);
  const { face, rowIds, line } = await openGrid(DatasetApp, {
    fields: { 標籤: { type: 'string', is_multiple: true } },
    rows: [{ title: '甲', values: { 標籤: tags } }, { title: '乙' }, { title: '丙' }],
  });
  await line('甲').getByText('第 1 個標籤').click();
  const heightOfFirst = () => line('甲').element().clientHeight;
  await expect.poll(heightOfFirst).toBeGreaterThan(100);
  // The button stays down for some frames, in which the first line would shrink and move the
  // second away from the pointer. `holdLineHeight` prevents that until the release, and the last
  // check shows that the line shrinks afterwards.
  const press = await pickUp(face(rowIds[1]!, 'title'));
  await nextFrames();
  await press.release();
  await expect.element(page.getByTestId('cell-editor').getByRole('textbox')).toHaveValue('乙');
  await expect.poll(heightOfFirst).toBeLessThan(100);
});

test('a press on the unit beside a value opens the cell', async () => {
  await openApp({ app: DatasetApp, at: `/dataset/${SEEDED_VIEWS.allBooks}`, seed: ['customData'] });
  const unit = await page.getByTestId('field-affix-text').first().findElement();
  // The point is measured from the corner of the `td`, so the press aims at the unit and not at
  // the button. It works because `CELL_SIDES_CLASS` stretches the button's `after` layer over the
  // cell.
  await page.elementLocator(unit.closest('td')!).click({ position: { x: 20, y: 15 } });
  await expect.element(page.getByTestId('cell-editor').getByLabelText('定價')).toHaveFocus();
});
