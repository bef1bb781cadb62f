/*
 * Checks the warnings before a save that would delete data, from one changed field up to the field
 * list of a whole table. Fields and tables are parsed with their real shapes, turned into drafts
 * and then changed, so that a saved state is compared with an edited one. Two tables of cases
 * cover single fields and the texts that a type accepts, and the last test covers lost view
 * settings.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { customTableFieldShape } from '../field/custom-table-field';
import { customTableShape } from '../table/custom-table';
import { fieldListChangeRows, type KeepsPick } from './field-change-rows';
import { fieldChangeWarning } from './field-change-warning';
import { draftFromField, type FieldPatch } from './field-draft';
import { fieldListFrom, savedTableInput } from './field-list';
import { readsAs } from './reads-as';

const savedField = (settings: object) => v.parse(customTableFieldShape, { id: 1, name: '欄位', ...settings });
/**
 * The second option is named 是, so a checkbox with that true text still matches an option and is
 * risky, while 好 matches none and is a wipe.
 */
const CHOICES = [
  { id: 'a', name: 'A' },
  { id: 'b', name: '是' },
];

const CLEARED = '這個欄位已填的資料會全部被清除。';

// A row without a message checks the level only. The order of the tests in the code decides some
// texts: from user to select gives the email text, because the old type user is tested before the
// new type select. Two losses at once give two lines, as for a multiple select that becomes a
// single number.
test.each<[saved: object, change: FieldPatch, level: string | null, message?: string]>([
  [{ type: 'string' }, { type: 'number' }, 'risky', '無法轉成數字的資料會被清除。'],
  [{ type: 'string' }, { type: 'checkbox' }, 'risky'],
  [{ type: 'number' }, { type: 'checkbox' }, 'risky'],
  [{ type: 'phone' }, { type: 'checkbox' }, 'wipe'],
  [{ type: 'phone' }, { type: 'checkbox', checkbox_true_text: '02-1234567' }, 'risky'],
  [{ type: 'checkbox', checkbox_true_text: '是' }, { type: 'number' }, 'wipe'],
  [{ type: 'checkbox', checkbox_true_text: '1' }, { type: 'number' }, 'risky'],
  [{ type: 'checkbox', checkbox_true_text: '是' }, { type: 'select', options: CHOICES }, 'risky'],
  [{ type: 'checkbox', checkbox_true_text: '好' }, { type: 'select', options: CHOICES }, 'wipe'],
  [{ type: 'url' }, { type: 'string' }, 'risky', '無法轉成「文字」的資料會被清除。'],
  [{ type: 'email' }, { type: 'string' }, null],
  [{ type: 'user' }, { type: 'email' }, null],
  [{ type: 'email' }, { type: 'user' }, 'risky', '無法轉成「人員」的資料會被清除。'],
  [
    { type: 'user' },
    { type: 'select' },
    'risky',
    '會留下對方的電子郵件；改回來時，只有這個專案成員的信箱會被對上。',
  ],
  [{ type: 'string' }, { type: 'rollup' }, 'wipe', CLEARED],
  [{ type: 'created_at' }, { type: 'rollup' }, 'wipe', CLEARED],
  [
    { type: 'created_at' },
    { type: 'string' },
    'wipe',
    '這個欄位目前顯示的值不會被留下，每一筆都會變成空白。',
  ],
  [{ type: 'newer' }, { type: 'string' }, null],
  [
    { type: 'select', is_multiple: true, options: CHOICES },
    { type: 'number', is_multiple: false },
    'risky',
    '每一筆資料會變成選項的文字。\n只會留下第一個值，後面的都會被清除。',
  ],
  [
    { type: 'string', is_multiple: true },
    { type: 'datetime' },
    'risky',
    '無法轉成「日期時間」的資料會被清除。\n只會留下第一個值，後面的都會被清除。',
  ],
  [{ type: 'datetime', datetime_mode: 'range' }, { datetime_mode: 'datetime' }, 'risky'],
  [{ type: 'select', options: CHOICES }, { options: CHOICES.toReversed() }, null],
  [{ type: 'select', options: CHOICES }, { options: [CHOICES[0]!] }, 'risky', '選了這個選項的資料會被清除。'],
])('changing %j with %j is %s', (settings, change, level, message) => {
  const saved = savedField(settings);
  const warning = fieldChangeWarning(saved, { ...draftFromField(saved), ...change });
  expect(warning?.level ?? null).toBe(level);
  if (message) expect(warning?.message).toBe(message);
});

test.each([
  ['number', ' .5 1e3 0x1f', '-0x1 Infinity 5,000'],
  ['datetime', '2026-01-02 2026/01/02 2026-01-02T03:04+0800', '5 2026-1-2 2026/01-02'],
  ['url', 'https://a.tw http://b', 'a.tw ftp://a'],
  ['email', 'a@b.tw', 'a@b @b.tw a@b@c.tw'],
  ['phone', '02-12345 (02)12345#x', '1234 電話12345'],
])('the type %s accepts %s, and not %s', (type, accepted, refused) => {
  // Samples are split at spaces, so none can contain one. The leading space in the number row
  // gives an empty piece, which is dropped here.
  const read = (texts: string) => texts.split(' ').filter((text) => text && readsAs(type, text, null));
  expect(read(accepted)).toEqual(accepted.trim().split(' '));
  expect(read(refused)).toEqual([]);
});

test('the question names the views that lose a setting', () => {
  const pickOf = (kind: string, pick: string, field_id: number) => ({ kind, pick, field_id });
  // The two title picks have no entry among the settings that can be cleared, so they never give a
  // line.
  const table = v.parse(customTableShape, {
    id: 't',
    name: '活動',
    fields: [
      { id: 1, name: '狀態', type: 'select', options: CHOICES },
      { id: 2, name: '日期', type: 'datetime' },
      { id: 3, name: '備註', type: 'string' },
    ],
    view_picks: [
      { view_id: 'v1', view_name: '進度', ...pickOf('board', 'board_color_field_id', 1) },
      { view_id: 'v2', view_name: '行程', ...pickOf('calendar', 'calendar_field_id', 2) },
      { view_id: 'v2', view_name: '行程', ...pickOf('calendar', 'calendar_title_picks', 3) },
    ],
    unseen_view_picks: [
      {
        kind: 'calendar',
        picks: [pickOf('calendar', 'calendar_field_id', 2), pickOf('calendar', 'calendar_color_field_id', 1)],
      },
      { kind: 'board', picks: [pickOf('board', 'board_color_field_id', 1)] },
      { kind: 'board', picks: [pickOf('board', 'board_title_picks', 1)] },
    ],
  });
  let keys = 0;
  const list = fieldListFrom(savedTableInput(table), () => `k${++keys}`);
  const rowsOf = (change: Partial<typeof list>, keeps?: KeepsPick) =>
    fieldListChangeRows({ ...list, ...change }, keeps).map(({ key, message }) => `${key} ${message}`);
  expect(rowsOf({})).toEqual([]);

  // One field stays but is hidden, and the others leave the order. Either is enough to clear a
  // view setting.
  const hidden = {
    drafts: { ...list.drafts, k1: { ...list.drafts['k1']!, is_hidden: true } },
    order: ['k1'],
  };
  // The number is 2 because unseen views are counted, not settings: the calendar loses two
  // settings but counts once, the first board counts once, and the board with only a title pick
  // does not count.
  expect(rowsOf(hidden)).toEqual([
    'view-v1-board_color_field_id 看板「進度」的卡片顏色會被取消。',
    'view-v2-calendar_field_id 行事曆「行程」的行事曆欄位會被取消。',
    'unseen-views 另外還有 2 個你看不到的看板、行事曆或資料集會清掉這個設定。',
  ]);
  // Keeping the setting of v1 removes one of the three lines. The line about unseen views is not
  // subject to this callback.
  expect(rowsOf(hidden, ({ view_id }) => view_id === 'v1')).toHaveLength(2);
});
