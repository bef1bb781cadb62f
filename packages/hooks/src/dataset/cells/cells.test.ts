/*
 * Runs the cell saves and cell inputs against a simulated site and checks what the cells show,
 * what is sent and how refused text is recovered. A test opens its own dataset, tells the site how
 * to fail, delay or drop a response, and then enters values through the stores. The save calls
 * return before the site has answered, so an outcome is polled for first, and related state is
 * compared afterwards. A disturbance must be registered before the save that it is meant for, and
 * its count limits how many requests it affects.
 */
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { lostWordsLine } from '@velmora/core/custom-data/row/row-save-warnings';
import { TITLE_COLUMN } from '@velmora/core/dataset/columns/grid-column';
import { cellName } from '@velmora/core/dataset/grid/cell-name';
import { requiredEmptyWords } from '@velmora/core/dataset/grid-words';
import { openDataset } from '@velmora/test-kit/custom-data/open-dataset';
import { expect, test } from 'vitest';

/**
 * Opens two rows, of which only 甲 has a note. The returned row is the object from the moment of
 * opening and is passed to later saves unchanged, whereas the shown value is looked up in the
 * current list by id, so it also follows a reload.
 */
async function openCells() {
  const opened = await openDataset({ rows: [{ title: '甲', values: { 備註: '舊' } }, { title: '乙' }] });
  const { stores, fieldIds, rowTitled, site } = opened;
  const note = fieldIds.備註!;
  const { unsaved } = stores.cellSaves;
  const row = rowTitled('甲');
  return {
    ...opened,
    note,
    row,
    // Zero means that no change is waiting any more, whether it was saved or refused, so tests
    // poll this to learn that a save has ended.
    unsavedCount: () => unsaved.store.getState().patches.size,
    /** What the cell in the row 甲 shows. */
    shown: () => unsaved.shown(opened.list().rows.find(({ id }) => id === row.id)!).field_values[note],
    // Counts only requests for field values. A title is sent to another endpoint and is not
    // included.
    asked: () => site.askedFor(rowEndpoints.saveValues).length,
  };
}

test('a failed save restores only its own cell, and shows the reason if the site gives one', async () => {
  const { stores, site, note, row, rowTitled, shown, unsavedCount, toasts, copied } = await openCells();
  // This input stays open with unfinished text during the failures below, to show that a failure
  // in one cell does not touch the text of another.
  stores.cellEdit.getState().start(cellName(rowTitled('乙').id, 'title'), '乙', () => {});
  stores.cellEdit.getState().type('打到一半的字');

  site.disturb({ path: rowEndpoints.saveValues.path, answer: { status: 500 }, times: 1 });
  stores.cellSaves.cell(row, note, '沒有送到');
  // Not polled, because the new value must be visible as soon as the save is called.
  expect(shown()).toBe('沒有送到');
  await expect.poll(unsavedCount).toBe(0);
  expect([shown(), stores.errorLine.store.getState().says]).toEqual(['舊', 'save']);
  expect(stores.cellEdit.getState().open?.text).toBe('打到一半的字');

  // The error line for status 422 contains the label of the column and this reason, unlike the one
  // for status 500 above.
  const refusal = { message: '太長了', errors: { [`values.${note}`]: ['太長了'] } };
  site.disturb({ path: rowEndpoints.saveValues.path, answer: { status: 422, body: refusal }, times: 1 });
  stores.cellSaves.cell(row, note, '很長');
  await expect.poll(() => stores.errorLine.store.getState().text).toBe('「備註」沒有儲存：太長了');
  // When the cell is opened again, also after another one, it contains the refused text.
  const { start, discard, leave } = stores.cellEdit.getState();
  const cell = cellName(row.id, String(note));
  // Waits until the text is kept for its cell. Continuing directly after the call would open the
  // cell before the refusal had arrived.
  const refuse = async () => {
    site.disturb({ path: rowEndpoints.saveValues.path, answer: { status: 422, body: refusal }, times: 1 });
    stores.cellSaves.cell(row, note, '很長');
    await expect.poll(() => stores.cellEdit.getState().refused.size).toBe(1);
  };
  // Closes the other input without handing over its unfinished text, which opening a new input
  // would otherwise do.
  discard();
  start(cellName(rowTitled('乙').id, 'title'), '乙', () => {});
  start(cell, '舊', () => {});
  expect(stores.cellEdit.getState().open).toMatchObject({ openedText: '舊', text: '很長' });
  discard();
  // The refused text can be copied if the cell has got a newer value, or if the person leaves the page.
  await refuse();
  // The text was refused over 舊. The cell now opens with another value, so the refused text is
  // offered for copying instead of replacing the newer one.
  start(cell, '同事的', () => {});
  expect(stores.cellEdit.getState().open?.text).toBe('同事的');
  discard();
  await refuse();
  leave();
  // There is one offer from the changed cell and one from leaving. Emptying the list afterwards
  // lets the last check of this test see only its own copy.
  toasts.forEach(({ action }) => action!.run());
  expect(copied.splice(0)).toEqual(['很長', '很長']);

  // The site has saved the value, but the response was lost.
  site.disturb({ path: rowEndpoints.saveValues.path, loseResponse: true, times: 1 });
  // The last failure belonged to this same cell, so a save that counts as successful also clears
  // the error line.
  stores.cellSaves.cell(row, note, '送到了');
  await expect.poll(unsavedCount).toBe(0);
  expect([shown(), stores.errorLine.store.getState().text]).toEqual(['送到了', '']);

  // A colleague has deleted the row while somebody was typing in its cell.
  site.tables.customRows.remove(row.id);
  // The answer is 404, so the text is offered for copying at once instead of being kept for a cell
  // that cannot be opened again.
  stores.cellSaves.cell(row, note, '打了很久的字');
  await expect.poll(() => stores.errorLine.store.getState().text).toMatch(/已經刪除/);
  toasts.at(-1)!.action!.run();
  expect(copied).toEqual(['打了很久的字']);
});

test('a refused entry of a list can be copied, also after the rows were read again', async () => {
  const { stores, site, fieldIds, rowTitled, toasts, copied, search } = await openDataset({
    fields: { 信箱: { type: 'email', is_multiple: true } },
    rows: [{ title: '甲', values: { 信箱: ['a@example.com'] } }],
  });
  const copyNewest = () => toasts.at(-1)!.action!.run();
  stores.cellSaves.cell(rowTitled('甲'), fieldIds.信箱!, ['a@example.com', '下週再問']);
  await expect.poll(() => stores.errorLine.store.getState().text).toMatch(/^「信箱」沒有儲存：/);
  await search('甲');
  await expect.poll(() => stores.errorLine.store.getState().text).toBe('');
  copyNewest();
  site.disturb({ path: rowEndpoints.saveValues.path, answer: { status: 500 }, times: 1 });
  stores.cellSaves.cell(rowTitled('甲'), fieldIds.信箱!, ['a@example.com', 'b@example.com']);
  // The first offer is still in the list, so the test must wait for the second before it copies
  // the newest.
  await expect.poll(() => toasts.length).toBe(2);
  copyNewest();
  expect(copied).toEqual(['下週再問', 'b@example.com']);
});

test('the saves of one row are sent one after another, with the view in which they were made', async () => {
  const { stores, site, viewId, note, row, shown, asked, titles } = await openCells();
  const titled = () => site.askedFor(rowEndpoints.update);
  const other = site.services.customData.makeView({
    kind: 'dataset',
    tableId: row.custom_table_id,
    name: '另一個',
  });
  await stores.lists.reload();
  // Holding the first request keeps the later changes of the row waiting, which makes their order
  // observable.
  const first = site.hold(rowEndpoints.saveValues);
  stores.cellSaves.cell(row, note, '一');
  stores.cellSaves.cell(row, note, '二');
  stores.cellSaves.title(row, '甲二');
  await first.arrived();
  // The rows are read again while nothing has been saved yet. The waiting changes are laid over
  // them, so the cell still shows 二.
  await stores.lists.reload();
  expect([titled().length, shown()]).toEqual([0, '二']);

  // The title has not been sent at this point, so the view changes while that save is still
  // waiting.
  void stores.pickedView.select(other);
  first.release();
  await expect.poll(titles).toContain('甲二');
  expect([asked(), shown()]).toEqual([2, '二']);
  expect(titled().map(({ body }) => body.view_id)).toEqual([viewId]);
});

test('nothing is sent if the value has not changed, or if a required value was removed', async () => {
  const { stores, site, viewId, note, row, asked, warnings } = await openCells();
  stores.cellSaves.cell(row, note, '舊');
  stores.cellSaves.title(row, '甲');

  const required = { entry: 'title', width: 'full', hidden: false, required: true } as const;
  site.tables.tableViews.patch(viewId, { field_layout: [required] });
  // The check for required columns uses the columns that the page holds, so the changed layout
  // must be read first.
  await stores.lists.reload();
  // Two spaces differ from 甲 and so count as a change, but they do not fill a required cell. The
  // save stops there, warns and raises the reset count to 1.
  stores.cellSaves.title(row, '  ');
  expect(warnings).toEqual([requiredEmptyWords('標題')]);
  expect([...stores.cellSaves.store.getState().resets]).toEqual([[cellName(row.id, TITLE_COLUMN), 1]]);
  expect([asked(), site.askedFor(rowEndpoints.update).length]).toEqual([0, 0]);
});

test('the text of an input is saved when it closes, when another one opens and when the view is left', async () => {
  const { stores } = await openCells();
  const { start, type, end, discard } = stores.cellEdit.getState();
  const handed: string[] = [];
  // Records the name and text that an input hands over for saving. An input that was opened but
  // not changed, or that was discarded, adds nothing.
  const open = (name: string, text: string) => start(name, text, (words) => handed.push(`${name} ${words}`));

  open('a', '潮');
  end();
  open('a', '潮');
  type('潮間');
  open('b', '');
  type('棄');
  discard();
  // A number input returns no text if it does not contain a number.
  open('n', '12');
  type('', false);
  open('c', '');
  type('帶');
  await stores.pickedView.select(null);
  expect(handed).toEqual(['a 潮間', 'c 帶']);
});

test('a value stays in its cell until the site has responded', async () => {
  const { stores, site, note, fieldIds, row, shown, unsavedCount, asked, ...told } = await openCells();
  const { toasts, copied, warnings } = told;
  // This marks the saves as left, so later failures are told by a warning or an offer. The
  // function of the same name in the first test belongs to the inputs.
  const { cell, leave } = stores.cellSaves;
  const saveWithLostConnection = (words: string) => {
    site.disturb({ path: rowEndpoints.saveValues.path, cut: true, times: 1 });
    cell(row, note, words);
    expect([shown(), stores.errorLine.store.getState().text]).toEqual([words, '']);
  };

  saveWithLostConnection('打好了');
  await expect.poll(unsavedCount).toBe(0);
  expect([shown(), asked()]).toEqual(['打好了', 1]);

  // The following saves are refused after the person has left the page.
  leave();
  site.disturb({ path: rowEndpoints.saveValues.path, answer: { status: 500 }, times: 2 });
  cell(row, note, '離開時');
  await expect.poll(() => warnings.length).toBe(1);
  toasts.at(-1)!.action!.run();
  // If a value has no typed words, there is nothing to copy, and the person is only told which
  // field was not saved.
  cell(row, fieldIds.狀態!, 1);
  await expect.poll(() => warnings.at(-1)).toBe(lostWordsLine('狀態'));
  expect(copied).toEqual(['離開時']);
});

test.each([
  ['a person', { type: 'user' }, null, 'chen', 'lin'],
  ['a box that is no longer ticked', { type: 'checkbox' }, true, false, true],
] as const)(
  'saves whose responses are lost have not failed, although the site returns %s in another form',
  async (_, field, before, ...values) => {
    const { stores, site, fieldIds, rowTitled, toasts } = await openDataset({
      fields: { 欄位: field },
      rows: [{ title: '甲', values: { 欄位: before } }],
    });
    site.disturb({ path: rowEndpoints.saveValues.path, loseResponse: true, times: 2 });
    const { cellSaves, errorLine, unsaved } = stores;
    // Each value is compared with what the cell shows, not with the row as read. The box goes from
    // true to false and back to true, and the second change is still sent because false is shown
    // by then.
    for (const value of values) cellSaves.cell(rowTitled('甲'), fieldIds.欄位!, value);
    await expect.poll(() => unsaved.store.getState().patches.size).toBe(0);
    expect([errorLine.store.getState().text, toasts]).toEqual(['', []]);
    // The site stores the values of a field as a list, so the single value is its first entry.
    const last = site.tables.customRows.get(rowTitled('甲').id)!.values[fieldIds.欄位!]?.[0];
    expect(last).toBe(values[1]);
  },
);
