/*
 * Tests the list of fields in a table's dialog, from loading a table to the body of its save. The
 * first tests work on the store alone: they call its actions and check what `fieldListPiece` would
 * send and whether the list counts as changed or incomplete. The later ones save to a test site,
 * with two dialogs opened on the same table or with a change made by others in between. There the
 * changes of one dialog are laid over the newest table, so the order of opening, editing and
 * saving decides what each test proves.
 */
import {
  fieldListIsChanged,
  fieldListIsIncomplete,
  fieldListPiece,
  heldFormulaLine,
} from '@velmora/core/custom-table/field-editor/field-list';
import { createFieldsOverNewest } from '@velmora/core/custom-table/field-editor/field-list-over-newest';
import {
  withOptionColor,
  withOptionRenamed,
  withoutOption,
} from '@velmora/core/custom-table/field-editor/option-list';
import type { FieldOption } from '@velmora/core/custom-table/field/custom-table-field';
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { optionColorOf } from '@velmora/core/custom-table/option-colors/option-colors';
import { customTableShape } from '@velmora/core/custom-table/table/custom-table';
import { tableEndpoints, type SentField } from '@velmora/core/custom-table/table/table-endpoints';
import { readTable } from '@velmora/core/custom-table/table/table-requests';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import { fieldPickIndex } from '@velmora/core/table-view/picks/field-picks';
import { viewEndpoints } from '@velmora/core/table-view/view-endpoints';
import { readViews } from '@velmora/core/table-view/view-requests';
import { viewBoxRequestsOver } from '@velmora/core/table-view/view-box-requests';
import { openSite } from '@velmora/test-kit/site/open-site';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { createFieldPick } from '../../table-view/picks/field-pick-store';
import { createTitlePicks, titlePicksTokens } from '../../table-view/picks/title-picks-store';
import { createFieldListStore, addTypedChoicesAndCollect } from './field-list-store';

/**
 * Fields get the ids 1, 2, 3 by position, and the names 欄位1, 欄位2 unless a test gives its own.
 * `more` comes last, so it can replace the table's own settings too.
 */
const tableOf = (fields: object[], more: object = {}) =>
  v.parse(customTableShape, {
    id: 't',
    name: '書',
    fields: fields.map((field, at) => ({ id: at + 1, name: `欄位${at + 1}`, type: 'string', ...field })),
    ...more,
  });

/**
 * `keys` is a copy of the order at loading, so a test can still name a card after it was moved or
 * removed. `list` is a function, because each change gives a new state.
 */
function openList(table: Parameters<typeof tableOf>) {
  const store = createFieldListStore();
  const list = store.getState;
  list().load(tableOf(...table));
  return { store, list, keys: [...list().order] };
}

test('a list whose changes were undone counts as unchanged', () => {
  const { list, keys } = openList([
    [{}, { type: 'select', options: [{ id: 'a', name: 'A' }] }],
    { title_label: '書名' },
  ]);
  const [first = '', second = ''] = keys;
  const { rename, move, renameBuiltin, restoreBuiltin, toggleBuiltin, retype, restore, load } = list();
  const isChanged = () => fieldListIsChanged(list());
  expect([isChanged(), list().fieldsAboveContent]).toEqual([false, 2]);

  // Spaces around a name do not count, so this equals the saved 欄位1.
  rename(first, ' 欄位1 ');
  expect(isChanged()).toBe(false);
  // Positions count 標題 as 0 and 內容 after the fields above it, and the target is the place before
  // the move. So 1 to 3 puts the first field between the second and 內容, and 2 to 1 below brings it
  // back.
  move(1, 3);
  expect([isChanged(), list().order]).toEqual([true, [second, first]]);
  // Loading again must not replace a list with changes. The old keys still work below, and moving
  // the card back makes the list unchanged.
  load(tableOf([]));
  move(2, 1);
  expect(isChanged()).toBe(false);
  retype(second, 'number');
  expect(isChanged()).toBe(true);
  restore(second);
  expect(isChanged()).toBe(false);
  // A blank label is sent as null. It counts as a change here because the table was saved with 書名.
  renameBuiltin('title', '  ');
  toggleBuiltin('content');
  expect(fieldListPiece(list())).toMatchObject({ title_label: null, content_hidden: true });
  restoreBuiltin('title');
  restoreBuiltin('content');
  expect(isChanged()).toBe(false);
});

test('還原設定 of a 彙總 never restores a 關聯欄位 that was removed from the list', () => {
  const { list, keys } = openList([
    [
      { type: 'relation', relation_table_id: 'u' },
      {
        type: 'rollup',
        rollup_relation_field_id: 1,
        rollup_read_field: 'title',
        rollup_calculation: 'count_all',
      },
    ],
  ]);
  const [relation = '', rollup = ''] = keys;
  const picked = () => list().drafts[rollup]!.rollup_relation_field_id;
  const { remove, restore, retype } = list();
  // As a `string`, the card can no longer be the source of the 彙總, so restoring the 彙總 leaves its
  // pick empty.
  retype(relation, 'string');
  restore(rollup);
  expect(picked()).toBeNull();
  // The order matters: the relation must be back before the 彙總 can pick it again.
  restore(relation);
  restore(rollup);
  expect(picked()).toBe(1);
  remove(relation);
  restore(rollup);
  // Changing the type away and back must not bring back the removed relation either.
  retype(rollup, 'string');
  retype(rollup, 'rollup');
  expect(picked()).toBeNull();
});

test('new cards are added right below 標題, and a 彙總 is reset when its 關聯欄位 changes or is removed', () => {
  const { list } = openList([[{}], { fields_above_content: 0 }]);
  const { add, rename, retype, patch, remove, holdForFormula, addOption, setOptionDraft } = list();
  // Each new card goes to the top, so the second one, `rollup`, ends up above `relation`. Both
  // count as above 內容, which raises that number from 0 to 2.
  const [relation, rollup] = [add(), add()];
  expect(list()).toMatchObject({ order: [rollup, relation, 'field-1'], fieldsAboveContent: 2 });
  expect(list().open).toEqual({ [relation]: true, [rollup]: true });

  rename(relation, '出版社');
  rename(rollup, '人數');
  retype(relation, 'relation');
  patch(relation, { relation_table_id: 'people' });
  retype(rollup, 'rollup');
  const picks = {
    rollup_relation_field_key: relation,
    rollup_read_field: 'title',
    rollup_calculation: 'count_all',
  };
  patch(rollup, picks);
  expect(fieldListIsIncomplete(list())).toBe(false);
  // A relation that is new has no id yet, so the 彙總 refers to it by its position in the sent list.
  // The 彙總 is at 0 and its relation at 1.
  const [sent] = fieldListPiece(list()).fields!;
  expect(sent).toMatchObject({ name: '人數', rollup_relation_field_index: 1, sort_order: 0 });
  expect(sent).not.toHaveProperty('id');

  // Another target table has other fields. The relation stays picked, but the field to read from
  // it is cleared.
  patch(relation, { relation_table_id: 'books' });
  expect(list().drafts[rollup]).toMatchObject({
    rollup_relation_field_key: relation,
    rollup_read_field: null,
  });
  patch(rollup, picks);
  remove(relation);
  expect(list().drafts[rollup]!.rollup_relation_field_key).toBeNull();
  expect(fieldListIsIncomplete(list())).toBe(true);

  retype(rollup, 'formula');
  patch(rollup, { formula: '1' });
  // The formula itself is filled in, so only this hold makes the list incomplete. It no longer
  // counts once the card has another type.
  holdForFormula(rollup);
  expect(fieldListIsIncomplete(list())).toBe(true);
  retype(rollup, 'select');
  expect(fieldListIsIncomplete(list())).toBe(false);
  // With nothing typed this adds no choice, which is why the count below is 1 and not 2.
  addOption(rollup);
  setOptionDraft(rollup, '小說');
  addOption(rollup);
  expect([list().drafts[rollup]!.options?.length, list().optionDrafts[rollup]]).toEqual([1, '']);
  setOptionDraft(rollup, '小說');
  // A name that is already among the choices is not added, and what was typed stays in the input.
  addOption(rollup);
  expect(list().optionDrafts[rollup]).toBe('小說');
});

test('a choice that was typed but not added is included in the save, once', () => {
  const options = [{ id: 'a', name: '小說' }];
  const { store, list, keys } = openList([[{ type: 'select', options }]]);
  const [key = ''] = keys;
  // Without its spaces this is the name of an existing choice, so saving would add nothing.
  list().setOptionDraft(key, ' 小說 ');
  expect(fieldListIsChanged(list())).toBe(false);
  list().setOptionDraft(key, '散文');
  expect(fieldListIsChanged(list())).toBe(true);
  const sent = () =>
    (addTypedChoicesAndCollect(store).fields![0]!.options as FieldOption[]).map(({ name }) => name);
  // Collecting also adds the typed choice to the list. The second call, as in a repeated save,
  // must not add 散文 again.
  expect([sent(), sent()]).toEqual([
    ['小說', '散文'],
    ['小說', '散文'],
  ]);
});

test('a collapsed card whose formula prevents the save is named', () => {
  const { list, keys } = openList([[{ name: '會員價', type: 'formula', formula: '1' }]]);
  const [key = ''] = keys;
  list().setOpen(key, true);
  list().holdForFormula(key);
  // The hold is named only while its card is collapsed.
  expect(heldFormulaLine(list())).toBeNull();
  list().setOpen(key, false);
  expect(heldFormulaLine(list())).toContain('「會員價」');
  list().releaseFormula(key);
  expect(heldFormulaLine(list())).toBeNull();
});

/** The fields of a saved table in an open dialog. */
async function openSaved(http: HttpClient, tableId: string) {
  const { getState: list } = createFieldListStore();
  list().load(await readTable(http, tableId));
  // Made once for each opened dialog and kept for all of its saves.
  const fieldsOverNewest = createFieldsOverNewest();
  const piece = async () => fieldListPiece(fieldsOverNewest.over(list(), await readTable(http, tableId)));
  // The body is a function, so the newest table is read when the save is sent and not when the
  // dialog was opened.
  const save = () => call(http, tableEndpoints.save, { params: { id: tableId }, body: piece });
  return { list, save };
}

test('a save keeps what others have changed while the dialog was open', async () => {
  const { http, site } = await openSite();
  const { customData } = site.services;
  const { tableId, fieldIds, rowIds } = customData.makeTable({
    name: '採購',
    fields: {
      品名: { type: 'string' },
      狀態: { type: 'select', choices: { 待辦: 'pink', 完成: 'blue' } },
      舊欄位: { type: 'string' },
      備註: { type: 'string' },
    },
    rows: [{ values: { 品名: '椅子', 舊欄位: '舊', 狀態: '完成' } }],
  });
  const open = () => openSaved(http, tableId);
  // Both dialogs are opened before either saves, so `mine` knows nothing of what `theirs` changes.
  const [mine, theirs] = [await open(), await open()];
  const [name = '', status = '', old = '', note = ''] = mine.list().order;

  theirs.list().rename(theirs.list().add(), '預算');
  theirs.list().rename(note, '附註');
  theirs.list().setOptionDraft(status, '急件');
  theirs.list().addOption(status);
  // The new choice comes after the two saved ones, so it is at index 2.
  const urgent = theirs.list().drafts[status]!.options![2]!;
  theirs.list().editOptions(status, (list) => withOptionColor(list, urgent, 'orange'));
  await theirs.save();
  // The row gets values in the field and the choice that `mine` has never seen. They are lost if
  // its save sends its own old list.
  customData.edit(rowIds[0]!, { values: { 預算: '900', 狀態: '急件' } });

  mine.list().rename(name, '名稱');
  mine.list().remove(old);
  mine.list().rename(mine.list().add(), '數量');
  const [todo, done] = mine.list().drafts[status]!.options!;
  mine.list().editOptions(status, (list) => withoutOption(list, todo!));
  mine.list().editOptions(status, (list) => withOptionColor(list, done!, null));
  // The first response is lost, so the save is repeated. 數量 must still be created only once.
  site.disturb({ method: 'PATCH', path: tableEndpoints.save.path, loseResponse: true, times: 1 });
  await mine.save();

  const { fields } = await readTable(http, tableId);
  // The new field of `mine` is on top, followed by that of `theirs`. Both renames are kept, and
  // 舊欄位 is gone.
  expect(fields.map((field) => field.name)).toEqual(['數量', '預算', '名稱', '狀態', '附註']);
  expect(fields[3]!.options!.map((option) => option.name)).toEqual(['完成', '急件']);
  // Removing the color of 完成 wins over its saved blue, while the orange of the other dialog stays.
  expect(fields[3]!.options!.map(({ id }) => optionColorOf(fields[3]!, id))).toEqual([null, 'orange']);
  const { values } = site.tables.customRows.get(rowIds[0]!)!;
  // Only the value of the removed field is gone.
  expect(values).toEqual({
    [fieldIds['品名']!]: ['椅子'],
    [fieldIds['狀態']!]: [fields[3]!.options![1]!.id],
    [fields[1]!.id]: ['900'],
  });
});

test('a save does not write the choices or the order if only others have changed them', async () => {
  const { http, site } = await openSite();
  const { tableId } = site.services.customData.makeTable({
    name: '採購',
    fields: {
      品名: { type: 'string' },
      狀態: { type: 'select', choices: { 待辦: 'pink', 完成: 'blue', 取消: 'blue' } },
      備註: { type: 'string' },
    },
  });
  const open = () => openSaved(http, tableId);
  const [mine, theirs] = [await open(), await open()];
  const [name = '', status = ''] = mine.list().order;
  const [todo, done, cancelled] = mine.list().drafts[status]!.options!;

  theirs.list().editOptions(status, (list) => withOptionRenamed(list, todo!, '等待'));
  theirs.list().editOptions(status, (list) => withOptionColor(list, todo!, 'green'));
  theirs.list().editOptions(status, (list) => withoutOption(list, cancelled!));
  // 備註 moves to the front, and 內容 behind it.
  theirs.list().move(3, 1);
  // 內容 is at 4, behind three fields. Moved to 2 it follows 備註, so one field remains above it.
  theirs.list().move(4, 2);
  await theirs.save();

  mine.list().rename(name, '名稱');
  // Both dialogs change the choices, but different ones: `theirs` changes 待辦 and removes 取消,
  // `mine` changes 完成 and adds 急件.
  mine.list().editOptions(status, (list) => withOptionRenamed(list, done!, '結束'));
  mine.list().setOptionDraft(status, '急件');
  mine.list().addOption(status);
  mine.list().editOptions(status, (list) => withOptionColor(list, done!, 'orange'));
  await mine.save();

  const { fields, fields_above_content: above } = await readTable(http, tableId);
  // `mine` has only renamed a field, so the order and the place of 內容 are those of `theirs`.
  expect([fields.map((field) => field.name), above]).toEqual([['備註', '名稱', '狀態'], 1]);
  const choices = fields[2]!;
  // 取消 was still in the list of `mine`, but must not come back with its save.
  expect(choices.options!.map((option) => [option.name, optionColorOf(choices, option.id)])).toEqual([
    ['等待', 'green'],
    ['結束', 'orange'],
    ['急件', null],
  ]);

  // If two windows move different cards, both stay moved.
  const [first, second] = [await open(), await open()];
  // Both start from 備註, 內容, 名稱, 狀態. The first brings 狀態 to the front and the second puts 內容 behind
  // 名稱, which together gives three fields above 內容.
  first.list().move(4, 1);
  second.list().move(2, 4);
  await first.save();
  await second.save();
  const after = await readTable(http, tableId);
  expect([after.fields.map((field) => field.name), after.fields_above_content]).toEqual([
    ['狀態', '備註', '名稱'],
    3,
  ]);
});

test('the settings of a view can refer to a field that the same save creates, even if others have added fields meanwhile', async () => {
  const { http, site } = await openSite();
  const { tableId, fieldIds, viewIds } = site.services.customData.makeTable({
    name: '採購',
    fields: { 品名: { type: 'string' }, 廠商: { type: 'string' } },
    views: ['board'],
  });
  const list = createFieldListStore();
  const { load, add, rename, retype } = list.getState();
  // The table is read before others change it, so the list and the picks below refer to an older
  // state.
  const [opened, { data: boards }] = await Promise.all([readTable(http, tableId), readViews(http, 'board')]);
  load(opened);
  const [name = '', vendor = ''] = list.getState().order;
  const titles = createTitlePicks(list, ['title']);
  const color = createFieldPick(list, ['select'], null);

  const status = add();
  rename(status, '狀態');
  retype(status, 'select');
  color.getState().choose(status);
  titles.getState().choose([status, name, vendor]);
  // This change has no field to go to once 廠商 is removed, and the person must be told so.
  rename(vendor, '供應商');

  // Others remove 廠商, and add a field before the new one.
  const { fields } = opened;
  // A field that is missing from the sent list is removed, and one without an id is created. So 廠商
  // goes, and 預算 takes the first place.
  const kept: SentField[] = [{ name: '預算', type: 'number' }, { ...fields[0]! }];
  await call(http, tableEndpoints.save, { params: { id: tableId }, body: { fields: kept } });

  const told: string[] = [];
  const fieldsOverNewest = createFieldsOverNewest((words) => told.push(words));
  const view = boards.find(({ id }) => id === viewIds.board)!;
  const save = () =>
    viewBoxRequestsOver(http).saveView(
      'board',
      { view, table: opened, fields: list.getState(), fieldsOverNewest },
      {
        table: fieldListPiece(list.getState()),
        board_title_picks: titlePicksTokens(titles, list),
        board_color_field_index: fieldPickIndex(color.getState().picked, list.getState()),
      },
    );
  // The save is repeated after its response is lost. Even so, 狀態 may be created only once and the
  // message told only once.
  site.disturb({ method: 'PATCH', path: viewEndpoints.board.save.path, loseResponse: true, times: 1 });
  const saved = await save();
  expect(saved.table.fields.map((field) => field.name)).toEqual(['狀態', '預算', '品名']);
  expect(told).toEqual(['「廠商」已經被別人刪除，所以對它的修改沒有存起來。']);
  const made = saved.table.fields[0]!.id;
  // The color was picked by position in the own list and the titles by card. Both must end at the
  // id that the site gave to 狀態, and the pick of the removed 廠商 is dropped.
  expect(saved.view).toMatchObject({
    board_color_field_id: made,
    board_title_picks: [fieldTokenOf(made), fieldTokenOf(fieldIds['品名']!)],
  });
});
