/*
 * Checks the column settings, figures and stored widths of dataset views by driving the real
 * stores and, in all but the width test, a simulated site from the test kit. The tests that watch
 * saves or figures hold, fail or cut requests at the site, then poll a store until the traffic has
 * settled before they compare. Object identity is compared as well as values, because an unchanged
 * column or set of figures is expected to stay the same object. The last two tests build a column
 * list part directly and look at what it writes into the body of a save.
 */
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { createFieldsOverNewest } from '@velmora/core/custom-table/field-editor/field-list-over-newest';
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { tableEndpoints, type SentField } from '@velmora/core/custom-table/table/table-endpoints';
import { readTable } from '@velmora/core/custom-table/table/table-requests';
import { columnListFieldsOf } from '@velmora/core/dataset/column-list/column-list-fields';
import { call } from '@velmora/core/http/endpoint';
import { viewBoxRequestsOver } from '@velmora/core/table-view/view-box-requests';
import { saveDatasetColumnsEndpoint } from '@velmora/core/table-view/view-endpoints';
import { readViews } from '@velmora/core/table-view/view-requests';
import { openDataset } from '@velmora/test-kit/custom-data/open-dataset';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import {
  addTypedChoicesAndCollect,
  createFieldListStore,
} from '../../custom-table/field-editor/field-list-store';
import { createColumnListPart } from './column-list-part';
import { createGridSettingStore, datasetColumnSizes, readSetting, storedWidths } from './grid-setting-store';

/**
 * The first column of a view has an empty label, so joining the labels leaves a space at the
 * front, which the trim removes.
 */
const labels = (columns: readonly { label: string }[]) =>
  columns
    .map(({ label }) => label)
    .join(' ')
    .trim();

test('a column setting is shown at once, and is replaced by the value of the site', async () => {
  const { stores, site, fieldIds } = await openDataset({ rows: 1 });
  const { columnSettings, columnSave, picked } = stores;
  const [note, amount] = [String(fieldIds.備註), String(fieldIds.金額)];
  const asked = () => site.askedFor(saveDatasetColumnsEndpoint).length;
  // Index 1 is the title, behind the column without a label. The object is kept to prove that a
  // move reuses it: once the amount stands before the title, the same object must be found at
  // index 2.
  const titleColumn = picked().columns[1];

  // The save is held at the site, so the new order can be checked on the screen before any answer
  // has come.
  const held = site.hold(saveDatasetColumnsEndpoint);
  columnSettings.move(amount, { before: 'title' });
  expect(labels(picked().columns)).toBe('金額 標題 備註 狀態');
  expect(picked().columns[2]).toBe(titleColumn);
  columnSettings.wrap(note, true);
  await held.arrived();
  held.release();
  await expect.poll(() => columnSave.store.getState().saving).toBe(false);
  // The move and the wrap were both made before the request arrived, and a single request is
  // expected to have covered them.
  expect([asked(), picked().view!.wrapped_columns]).toEqual([1, []]);

  // A single 500 answer must undo the freeze, which was shown at once, and make the error line say
  // 'save'. The order from the earlier move has already been saved, so it must survive this
  // failure.
  site.disturb({ path: saveDatasetColumnsEndpoint.path, answer: { status: 500 }, times: 1 });
  columnSettings.freeze(note, true);
  expect(picked().view!.freeze_point).not.toBeNull();
  await expect.poll(() => columnSave.store.getState().saving).toBe(false);
  expect([picked().view!.freeze_point, stores.errorLine.store.getState().says]).toEqual([null, 'save']);
  expect(labels(picked().columns)).toBe('金額 標題 備註 狀態');

  // A refusal with a message is told in the words of the site, unlike the 500 above.
  const refusal = { status: 422, body: { message: '這個欄位已經停用。' } };
  site.disturb({ path: saveDatasetColumnsEndpoint.path, answer: refusal, times: 1 });
  columnSettings.freeze(note, true);
  await expect.poll(() => stores.errorLine.store.getState().text).toBe('這個欄位已經停用。');

  // The setting stays on the screen for as long as the connection is lost.
  let tries = 0;
  // The count is above zero from the first call on, so the predicate picks each request it is
  // asked about and counts it at the same time.
  const stop = site.disturb({ picks: () => ++tries > 0, cut: true });
  columnSettings.freeze(note, true);
  await expect.poll(() => tries).toBeGreaterThan(10);
  expect(picked().view!.freeze_point).not.toBeNull();
  stop();
  await expect.poll(() => columnSave.store.getState().saving).toBe(false);
  expect(picked().view!.freeze_point).not.toBeNull();
  expect(stores.errorLine.store.getState().text).toBe('');

  // The site has saved the change, but the response was lost.
  site.disturb({ path: saveDatasetColumnsEndpoint.path, loseResponse: true, times: 1 });
  // The freeze point was set before this step. A store that treated the lost response as a failure
  // would put it back, so null together with an empty error line shows that the change was kept.
  columnSettings.freeze(note, false);
  await expect.poll(() => columnSave.store.getState().saving).toBe(false);
  expect([picked().view!.freeze_point, stores.errorLine.store.getState().text]).toEqual([null, '']);
});

test('the figures below the columns are updated when their statistic or the rows change, and equal ones keep their object', async () => {
  const { stores, site, fieldIds, rowTitled } = await openDataset({
    rows: [
      { title: '甲', values: { 金額: 3 } },
      { title: '乙', values: { 金額: 4 } },
    ],
  });
  const figures = () => stores.statistics.store.getState().figures;
  // Figures are keyed by the token of the column, which is the field id behind 'field:'.
  const amount = `field:${fieldIds.金額}`;
  const reads = () => site.askedFor(rowsListEndpoints.statistics).length;
  stores.columnSettings.setStatistic(String(fieldIds.金額), 'sum');
  await expect.poll(() => figures()[amount]).toEqual({ kind: 'sum', value: 7 });

  // The amount of 甲 goes from 3 to 10 while 乙 keeps 4, so the sum moves from 7 to 14 without a
  // call to refresh in the test.
  stores.cellSaves.cell(rowTitled('甲'), fieldIds.金額!, 10);
  await expect.poll(() => figures()[amount]?.value).toBe(14);
  const shown = figures();
  // One read is kept waiting at the site while three more refreshes are asked for. They must
  // collapse into one follow-up read, so the count rises by 2 and not by 4.
  const hold = site.hold(rowsListEndpoints.statistics);
  const before = reads();
  stores.statistics.refresh();
  await hold.arrived();
  for (let times = 0; times < 3; times++) stores.statistics.refresh();
  hold.release();
  await expect.poll(reads).toBe(before + 2);
  // None of these reads changes a value, so the store must still hold the very object that was
  // shown before, which is what toBe compares.
  await stores.rows.rereadLoaded();
  expect(figures()).toBe(shown);
});

test('the device stores the column widths of a view, including hidden columns', () => {
  // Only the width 90 is usable: -1 is not above zero and "x" is not a number, so both are dropped
  // on reading. The entry for 'list' holds JSON that is not a setting, and must read as no widths.
  const kept = new Map([
    ['dataset:gridSetting:a', '{"widths":{"1":90,"2":-1,"3":"x"},"order":{"columnId":"1"}}'],
    ['dataset:gridSetting:list', '[]'],
  ]);
  let isFull = false;
  const memory = {
    read: (key: string) => kept.get(key) ?? null,
    write(key: string, text: string) {
      if (isFull) throw new Error('full');
      kept.set(key, text);
    },
  };
  const setting = createGridSettingStore({ memory });
  const widths = () => storedWidths(setting.store.getState());
  // No view is selected yet, so this width has nowhere to go and is ignored. Otherwise column 1
  // would show 5 instead of the stored 90.
  setting.setWidth('1', 5);
  setting.select('a');
  expect(widths()).toEqual({ 1: 90 });
  setting.setWidth('title', 200);
  // Writing one width must carry the other widths and the old order along, because the whole
  // setting is stored as one text.
  expect(readSetting(memory, 'a')).toEqual({ widths: { 1: 90, title: 200 }, order: { columnId: '1' } });
  // Column 1 has a width but is not among the given columns, and column 7 is given but has no
  // width, so only the title remains.
  expect(datasetColumnSizes(widths(), [{ id: 'title' }, { id: '7' }])).toEqual({ title: 200 });

  // From here on each write throws. The width of 300 must still survive a change of view, because
  // a setting that is held in the store is preferred over the device.
  isFull = true;
  setting.setWidth('title', 300);
  setting.select('list');
  expect(widths()).toEqual({});
  setting.select('a');
  expect(widths()).toEqual({ 1: 90, title: 300 });
});

test('a view starts with the order that an older version has stored, until the person sorts it', async () => {
  const { stores, site, tableId, kept, titles } = await openDataset({
    rows: [{ title: '乙' }, { title: '甲' }],
  });
  const view = site.services.customData.makeView({ kind: 'dataset', tableId, name: '排過的' });
  // The order is stored under the key of the grid setting, while a sort by the person is expected
  // under a separate key, checked at the end.
  kept.set(`dataset:gridSetting:${view}`, '{"widths":{},"order":{"columnId":"title","direction":"desc"}}');
  // The view was made after the page had been opened, so the list must be read again before the
  // view can be selected.
  await stores.lists.reload();
  await stores.pickedView.select(view);
  const sorted = titles();
  stores.pressOrder('title');
  await expect.poll(() => stores.rows.store.getState().tail).toBe('ended');
  stores.pressOrder('title');
  await expect.poll(titles).toEqual(sorted.toReversed());
  expect(kept.get(`dataset:sortSetting:${view}`)).toContain('asc');
});

test('a new column that is hidden stays the hidden one if a colleague adds a field meanwhile', async () => {
  const { http, site } = await openSite();
  const { tableId, viewIds } = site.services.customData.makeTable({
    name: '書籍',
    fields: { 作者: { type: 'string' }, 定價: { type: 'number' }, 書區: { type: 'string' } },
    views: ['dataset'],
  });
  const table = await readTable(http, tableId);
  const view = (await readViews(http, 'dataset')).data.find(({ id }) => id === viewIds.dataset)!;
  const list = createFieldListStore();
  list.getState().load(table);
  const added = list.getState().add();
  list.getState().rename(added, '備註');
  list.getState().move(1, 4);
  const fields = { store: list, read: () => columnListFieldsOf(list.getState()) };
  const columns = createColumnListPart({ view, openedTable: table, fields, canEdit: () => true });
  columns.hide(added);
  const body = { table: addTypedChoicesAndCollect(list)! };
  columns.write(body);

  // The colleague puts 預算 in front, which shifts each existing field by one. A hidden column that
  // was remembered by its position would now point at the wrong field.
  const newer: SentField[] = [
    { name: '預算', type: 'number' },
    ...table.fields.map((field) => ({ ...field })),
  ];
  await call(http, tableEndpoints.save, { params: { id: tableId }, body: { fields: newer } });
  const opened = { view, table, fields: list.getState(), fieldsOverNewest: createFieldsOverNewest() };
  const saved = await viewBoxRequestsOver(http).saveView('dataset', opened, body);
  // The new field has its final id only in the saved table, so it is looked up by name, and the
  // hidden column must carry the token of that id.
  const { id } = saved.table.fields.find(({ name }) => name === '備註')!;
  expect(saved.view.hidden_columns).toEqual([fieldTokenOf(id)]);
});

test('資料集列表 cannot be changed by a person who may not edit the view', async () => {
  const { stores } = await openDataset();
  const { view, table } = stores.picked();
  const open = (canEdit: boolean) =>
    createColumnListPart({
      view,
      openedTable: table!,
      fields: {
        store: stores.tableList,
        read: () => ({
          drafts: table!.fields,
          keyOf: ({ id }) => `field:${id}`,
          sentTokenOf: ({ id }) => `field:${id}`,
          titleHidden: false,
          builtinNames: { title: '標題' },
        }),
      },
      canEdit: () => canEdit,
    });
  // The same steps run with and without the right to edit. Without it, hiding and moving must
  // leave the part clean and the body with nothing but its name. With it, the order of the keys is
  // checked too, since Object.keys follows the order of writing.
  for (const canEdit of [true, false]) {
    const part = open(canEdit);
    part.hide('title');
    part.move(1, 0);
    const body = { name: '新名' };
    part.write(body);
    expect([part.dirty(), Object.keys(body)]).toEqual(
      canEdit ? [true, ['name', 'column_order', 'hidden_columns']] : [false, ['name']],
    );
  }
});
