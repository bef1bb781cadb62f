/*
 * Checks what the setting panels of 關聯, 彙總 and 公式 fields and of the time limits offer for a given
 * draft. A panel is worked out from the draft as it is typed, the field as it was saved and, where
 * tables matter, a catalog of the tables the reader can see. The tests share one loaded and one
 * unloaded catalog, and each varies the draft, the saved field or the catalog to move the panel
 * into another state.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { customTableFieldShape } from '../field/custom-table-field';
import { customTableShape } from '../table/custom-table';
import { tableCatalogOf } from '../table/table-catalog';
import { blankFieldDraft, draftFromField, type FieldDraft } from './field-draft';
import { formulaPanelOf } from './formula-settings';
import { relationPanelOf } from './relation-panel';
import { rollupPanelOf } from './rollup-panel';
import { rollupTargetPatch } from './rollup-settings';
import { timeLimitHourPatch, timeLimitMinutePatch, timeLimitPanelOf, type TimeLimitKey } from './time-limits';

/**
 * Parsing throws if the settings do not fit the shape, so a mistake in a fixture fails at once.
 */
const savedField = (settings: object) => v.parse(customTableFieldShape, settings);

const TABLES = [
  { id: 'books', name: '書籍', is_mine: true, fields: [] },
  {
    id: 'people',
    name: '出版社',
    project: { id: 'p', name: '海港' },
    reader_is_member: true,
    fields: [
      { id: 21, name: '人數', type: 'number' },
      { id: 22, name: '停用', type: 'string', is_hidden: true },
      { id: 23, name: '彙總', type: 'rollup' },
    ],
  },
].map((table) => v.parse(customTableShape, table));
const catalog = tableCatalogOf({ loaded: true, tables: TABLES, projects: [{ id: 'p', name: '海港' }] });
/**
 * Finds no table, like a loaded catalog that lacks one, but must lead to 讀取中… instead of a missing
 * permission.
 */
const unread = tableCatalogOf({ loaded: false, tables: [], projects: [] });
const books = { id: 'books', name: '書籍' };

/**
 * `settings` is spread last, so it wins over the blank draft. Without an `id` in it, the field
 * counts as new.
 */
const linking = (settings: Partial<FieldDraft>): FieldDraft => ({
  ...blankFieldDraft(0),
  type: 'relation',
  ...settings,
});

test('the table of a new 關聯 can be picked, and that of a saved one is only named', () => {
  const panelOf = (draft: FieldDraft, more: object = {}) =>
    relationPanelOf({ draft, saved: null, catalog, thisTable: books, ...more });
  // 書籍 is listed as 這個資料表 because its id is that of `thisTable`. The pair switch is locked while
  // on, and the note names the permission it needs.
  expect(
    panelOf(linking({ relation_table_id: 'people', relation_pair: true, relation_pair_name: '書' })),
  ).toEqual({
    kind: 'settings',
    target: {
      kind: 'pick',
      value: 'people',
      options: [
        { value: 'books', label: '這個資料表' },
        { value: 'people', label: '出版社', group: '海港' },
      ],
      reading: null,
    },
    pair: {
      label: '在「出版社」顯示',
      isOn: true,
      isDisabled: true,
      note: '需要「出版社」的「編輯資料欄位」權限',
      name: { value: '書', isFixed: false },
    },
  });
  // A table without an id yet cannot be recognised in the catalog, so 書籍 appears under its own
  // name.
  expect(panelOf(linking({}), { thisTable: { id: null, name: '' } })).toMatchObject({
    target: { options: [{ value: 'people' }, { value: 'books', label: '書籍' }] },
    pair: null,
  });

  const savedTo = (relation_table_id: string, more: object = {}) =>
    savedField({ id: 1, type: 'relation', relation_table_id, ...more });
  const nameOf = (saved: ReturnType<typeof savedTo>, more: object = {}) => {
    const panel = panelOf(draftFromField(saved), { saved, ...more });
    // Gives false for a panel of another kind, which then fails the comparison of names below.
    return panel.kind === 'settings' && panel.target.kind === 'fixed' && panel.target.name;
  };
  expect([
    nameOf(savedTo('books')),
    nameOf(savedTo('closed')),
    nameOf(savedTo('people'), { catalog: unread }),
  ]).toEqual(['這個資料表', '無法檢視的資料表', '讀取中…']);
  // The broken panel lasts only while the draft is still a 關聯. Picking another type brings the
  // settings back.
  const gone = savedTo('gone', { broken: 'target_table_gone' });
  expect(panelOf(draftFromField(gone), { saved: gone }).kind).toBe('broken');
  expect(panelOf({ ...draftFromField(gone), type: 'string' }, { saved: gone }).kind).toBe('settings');
});

test('a 彙總 can use each 關聯 field in the list that is not broken, even a new one', () => {
  const saved = savedField({
    id: 3,
    type: 'rollup',
    rollup_relation_field_id: 1,
    rollup_read_field: 'field:9',
    rollup_calculation: 'sum',
    broken: 'target_field_gone',
  });
  // `a` is saved, `b` is new and links to a table outside the catalog, and `c` is broken according
  // to `savedFields`.
  const drafts = {
    a: linking({ id: 1, name: '出版', relation_table_id: 'people' }),
    b: linking({ relation_table_id: 'closed' }),
    c: linking({ id: 2, name: '壞的' }),
  };
  const savedFields = new Map([
    [2, savedField({ id: 2, type: 'relation', broken: 'target_table_gone' })],
    [3, saved],
  ]);
  const panelOf = (change: Partial<FieldDraft>, tables = catalog) =>
    rollupPanelOf({
      draft: { ...draftFromField(saved), ...change },
      saved,
      list: { order: ['a', 'b', 'c'], drafts },
      savedFields,
      catalog: tables,
    });

  const broken = panelOf({});
  expect(broken.brokenLine).toBe('「總和」讀的欄位已移除，請重新設定');
  // `toMatchObject` compares the length of arrays, so this also proves that `c` is left out. A
  // field without an id is identified by its client key, as in `key:b`.
  expect(broken.relation).toMatchObject({
    value: 'id:1',
    options: [{ label: '出版' }, { value: 'key:b', label: '（未命名欄位）' }],
  });
  expect(broken.target.options.map(({ label }) => label)).toEqual(['標題', '人數']);
  expect(broken.calculation.isDisabled).toBe(true);

  // The saved field is still marked as broken, but a target that exists in the draft is enough to
  // clear the line.
  const mended = panelOf({ rollup_read_field: 'field:21' });
  expect([mended.brokenLine, mended.calculation.isDisabled]).toEqual([null, false]);
  expect(mended.calculation.options.slice(0, 3).map(({ label }) => label)).toEqual([
    '顯示原始值',
    '顯示不重複值',
    '筆數',
  ]);
  const draft = { ...draftFromField(saved), rollup_calculation: 'sum' };
  // 總和 is kept for the number field and reset to null for the title.
  expect(rollupTargetPatch('field:21', mended.targetFields[0]!, draft).rollup_calculation).toBe('sum');
  expect(rollupTargetPatch('title', 'title', draft).rollup_calculation).toBeNull();

  // A new 關聯 field has no id, so the 彙總 refers to it by client key.
  const closed = { rollup_relation_field_id: null, rollup_relation_field_key: 'b' };
  expect(panelOf(closed).target).toMatchObject({ isDisabled: true, note: '需要「無法檢視的資料表」的權限' });
  expect(panelOf(closed, unread).target).toMatchObject({ isDisabled: true, note: null, reading: '讀取中…' });
});

test('the panel tells why the saved formula cannot be calculated, even while another one is typed', () => {
  const saved = savedField({ id: 1, type: 'formula', formula: 'a', broken: 'formula_unfit' });
  expect(formulaPanelOf({ draft: { ...draftFromField(saved), formula: 'b' }, saved })).toEqual({
    brokenLine: '公式讀的欄位型態已改變，請重新設定',
    formula: 'b',
  });
  // The reason comes from the saved field alone, so without one there is no line.
  expect(formulaPanelOf({ draft: draftFromField(saved), saved: null }).brokenLine).toBeNull();
});

test('the earliest time of a day is never after the latest', () => {
  const limits = { datetime_min_time: '09:30', datetime_max_time: '18:07:00' };
  const open = (key: TimeLimitKey, part: 'hours' | 'minutes') =>
    timeLimitPanelOf(limits, key)
      [part].filter(({ disabled }) => !disabled)
      .map(({ label }) => label);
  expect([open('datetime_min_time', 'hours').at(-1), open('datetime_max_time', 'hours')[0]]).toEqual([
    '18',
    '09',
  ]);
  // 07 is off the five-minute steps but is offered because the limit is 18:07. The minutes start
  // at 00 since hour 18 is already past 09:30.
  expect(open('datetime_max_time', 'minutes').slice(0, 3)).toEqual(['00', '05', '07']);

  // Keeping the minutes would give 18:30, which is after 18:07, so the result is held at the
  // latest time. At hour 8 the 30 minutes can stay.
  expect(timeLimitHourPatch(limits, 'datetime_min_time', 18)).toEqual({ datetime_min_time: '18:07' });
  expect(timeLimitHourPatch(limits, 'datetime_min_time', 8)).toEqual({ datetime_min_time: '08:30' });
  expect(timeLimitHourPatch(limits, 'datetime_max_time', null)).toEqual({ datetime_max_time: null });
  expect(timeLimitMinutePatch(limits, 'datetime_max_time', 45)).toEqual({ datetime_max_time: '18:45' });
});
