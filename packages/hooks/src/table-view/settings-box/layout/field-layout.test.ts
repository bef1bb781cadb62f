/*
 * Tests the layout tab together with a real list of fields, since most rules concern edits in one
 * that show up in the other. `openTab` loads both stores from the same table, and the tests then
 * call commands by index or key and compare the drawn order, the dirty state and the body of the
 * save. Moves count the divider as an item, so an index past it means a hidden card.
 */
import {
  fieldLayoutEntryShape,
  type FieldLayoutEntry,
} from '@velmora/core/custom-table/field-layout/field-layout';
import { inDrawnOrder } from '@velmora/core/custom-table/field-layout/in-drawn-order';
import { customTableShape } from '@velmora/core/custom-table/table/custom-table';
import { layoutFieldsOf } from '@velmora/core/table-view/field-layout/layout-fields';
import { canHideLayoutCard, KEEP_ONE_SHOWN } from '@velmora/core/table-view/field-layout/layout-guards';
import { layoutItemsOf } from '@velmora/core/table-view/field-layout/layout-list';
import type { ViewBody } from '@velmora/core/table-view/view-endpoints';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { createFieldListStore } from '../../../custom-table/field-editor/field-list-store';
import { createFieldLayoutPart } from './field-layout-part';

/**
 * With `fields_above_content: 2`, 作者 and 建立時間 come before 內容 and 定價 after it. Fields 4 and 5 are
 * disabled, so they have no card until a test enables them.
 */
const TABLE = v.parse(customTableShape, {
  id: 't',
  name: '書籍',
  fields_above_content: 2,
  fields: [
    { id: 1, type: 'string', name: '作者', sort_order: 0 },
    { id: 2, type: 'created_at', name: '建立時間', sort_order: 1 },
    { id: 3, type: 'number', name: '定價', sort_order: 2 },
    { id: 4, type: 'string', name: '舊欄位', sort_order: 3, is_hidden: true },
    {
      id: 5,
      type: 'select',
      name: '書區',
      sort_order: 4,
      is_hidden: true,
      options: [{ id: 'c1', name: '海洋' }],
    },
  ],
});

/** Creates a layout from a text like "title field:1/half -content". A dash hides the card. */
const layoutOf = (text: string, settings: Record<string, object> = {}): FieldLayoutEntry[] =>
  text.split(' ').map((card) => {
    // "-content" gives the entry "content" and no width, "field:4/half" gives "field:4" and
    // "half". Only the first dash is removed.
    const [entry, width] = card.replace('-', '').split('/');
    // The settings are spread first, so that they cannot replace what the text says.
    return v.parse(fieldLayoutEntryShape, {
      ...settings[entry!],
      entry,
      width,
      hidden: card.startsWith('-'),
    });
  });

function openTab(stored: FieldLayoutEntry[] | null, canEdit = true) {
  const fields = createFieldListStore();
  fields.getState().load(TABLE);
  const part = createFieldLayoutPart({
    openedView: { field_layout: stored },
    openedTable: TABLE,
    fields,
    canEdit: () => canEdit,
  });
  // Reads both stores on each call. The `slots` spread into the result below are those of the
  // opening and do not follow later commands.
  const items = () => layoutItemsOf(part.store.getState().slots, layoutFieldsOf(fields.getState()));
  return {
    ...part,
    ...part.store.getState(),
    fields,
    items,
    /** The names of the visible cards, a bar, and the names of the hidden ones. */
    drawn: () =>
      items()
        .map((item) => (item.kind === 'card' ? item.name : '|'))
        .join(' '),
    body() {
      const body: ViewBody = {};
      part.write(body);
      return body;
    },
    // Shows the piece even while the tab is not dirty, unlike `body`.
    sent: () =>
      (part.piece() as ViewBody).field_layout?.map(
        ({ entry, width, hidden }) => `${hidden ? '-' : ''}${entry}/${width}`,
      ),
  };
}

test('a view without a layout starts with that of its table, and moving a card keeps all others', () => {
  const tab = openTab(null);
  expect(tab.drawn()).toBe('標題 作者 建立時間 內容 定價 |');
  expect([tab.dirty(), tab.body()]).toEqual([false, {}]);

  // 定價 is item 4 and goes to gap 1, directly after 標題.
  tab.move(4, 1);
  expect(tab.drawn()).toBe('標題 定價 作者 建立時間 內容 |');
  // 作者 is now item 2 and the divider item 5, so gap 6 lies behind the divider and hides the card.
  tab.move(2, 6);
  expect(tab.drawn()).toBe('標題 定價 建立時間 內容 | 作者');
  expect(tab.sent()).toEqual([
    'title/full',
    'field:3/third',
    'field:2/third',
    'content/full',
    '-field:1/third',
  ]);
  tab.setWidth('title', 'half');
  // 標題 stays first: this move is refused, and the order is the same as before.
  tab.move(0, 3);
  expect(tab.drawn()).toBe('標題 定價 建立時間 內容 | 作者');
});

test('a Default Value from before the type of its field was changed is removed by the next save', () => {
  const tab = openTab(
    layoutOf('title field:1 field:2 field:3 content', {
      'field:1': { default_value: '佚名' },
      'field:3': { default_value: '待定' },
    }),
  );
  // 待定 is no number, so it no longer counts for field 3. Leaving it out is not an edit by itself;
  // it takes the new width below to send the layout.
  expect(tab.dirty()).toBe(false);
  tab.setWidth('field:2', 'half');
  const values = tab.body().field_layout!.map(({ entry, default_value: value }) => [entry, value]);
  expect(values.filter(([, value]) => value !== undefined)).toEqual([['field:1', '佚名']]);
});

test.each([
  ['email', '向店長詢問'],
  ['phone', '見名片'],
  ['url', '見名片'],
])(
  'a saved or typed Default Value of the type %s is kept as it is, and removed only by a change of type',
  (type, typed) => {
    const table = v.parse(customTableShape, {
      id: 't',
      name: '客戶',
      fields: [{ id: 1, name: '聯絡', type }],
    });
    const fields = createFieldListStore();
    fields.getState().load(table);
    const openedView = { field_layout: layoutOf('title field:1', { 'field:1': { default_value: typed } }) };
    const part = createFieldLayoutPart({ openedView, openedTable: table, fields, canEdit: () => true });
    const kept = () =>
      layoutItemsOf(part.store.getState().slots, layoutFieldsOf(fields.getState())).flatMap((item) =>
        item.kind === 'card' ? (item.settings.default_value ?? []) : [],
      );
    expect(kept()).toEqual([typed]);
    part.store.getState().setSettings('field:1', { default_value: `${typed}。` });
    expect([kept(), part.dirty()]).toEqual([[`${typed}。`], true]);
    // The new type has to differ from the old one in each of the three cases, hence the choice.
    fields.getState().retype(fields.getState().order[0]!, type === 'email' ? 'phone' : 'email');
    expect(kept()).toEqual([]);
  },
);

test('a Default Value that is a choice becomes the name of the choice when its field becomes a 文字 field', () => {
  const tab = openTab(layoutOf('title field:5', { 'field:5': { default_value: 'c1' } }));
  const { order, toggleEnabled, retype } = tab.fields.getState();
  const key = order.at(-1)!;
  // The field is disabled in the table, and without this step it would have no card to look at.
  toggleEnabled(key);
  const kept = () => tab.items().flatMap((item) => (item.kind === 'card' ? item.settings.default_value : []));
  expect(kept()).toContain('c1');
  retype(key, 'string');
  expect(kept()).toContain('海洋');
});

test('a card that the table does not show keeps its position and width', () => {
  const tab = openTab(layoutOf('field:4/half title field:1 -content field:2 field:3'));
  expect(tab.drawn()).toBe('標題 作者 建立時間 定價 | 內容');
  // While 內容 is switched off it has no card, so 定價 is item 3 of the list that is moved here.
  tab.fields.getState().toggleBuiltin('content');
  tab.move(3, 1);
  expect(tab.drawn()).toBe('標題 定價 作者 建立時間 |');

  const { order, toggleEnabled, toggleBuiltin } = tab.fields.getState();
  toggleBuiltin('content');
  toggleEnabled(order[3]!);
  // 內容 is still hidden after it was switched off and on. 舊欄位 was saved ahead of 標題, and comes
  // second because 標題 is drawn first.
  expect(tab.drawn()).toBe('標題 舊欄位 定價 作者 建立時間 | 內容');
  expect(tab.items().find(({ key }) => key === 'field:4')).toMatchObject({ width: 'half' });
});

test('at least one field that people can fill in stays visible', () => {
  const tab = openTab(layoutOf('title field:2 -content -field:1 -field:3'));
  tab.hide('title');
  // Gap 4 lies behind the divider, so this would hide 標題 by dragging. It is refused like `hide`,
  // because 建立時間 alone cannot be filled in.
  tab.move(0, 4);
  expect(tab.drawn()).toBe('標題 建立時間 | 內容 作者 定價');
  expect(['title', 'field:2', 'field:1'].map((key) => canHideLayoutCard(tab.items(), key))).toEqual([
    false,
    true,
    false,
  ]);
  tab.show('field:3');
  // Allowed now, as 定價 is visible and can be filled in. A hidden card goes directly behind the
  // divider.
  tab.hide('title');
  expect(tab.drawn()).toBe('建立時間 定價 | 標題 內容 作者');

  // In another tab of the dialog, the visible fields are disabled one after another. Without the last one that people
  // can fill in, nothing can be saved.
  const { order, toggleEnabled } = tab.fields.getState();
  toggleEnabled(order[1]!);
  expect(tab.blocker()).toBeNull();
  toggleEnabled(order[2]!);
  expect(tab.blocker()).toBe(KEEP_ONE_SHOWN);
});

test('a person who may not change the view cannot move anything', () => {
  const tab = openTab(null, false);
  tab.move(4, 1);
  tab.hide('field:1');
  tab.setWidth('field:1', 'half');
  expect(tab.dirty()).toBe(false);
});

test('a save sends all cards once one of them was edited', () => {
  const stored = 'title field:1 field:2 content field:3';
  const settings = { 'field:1': { required: true }, 'field:3': { prefix: '$' } };
  const tab = openTab(layoutOf(stored, settings));
  tab.setWidth('field:3', 'half');
  const { field_layout: layout } = tab.body();
  expect(layout!.map(({ entry }) => entry).join(' ')).toBe(stored);
  expect(layout!.at(-1)).toEqual({ entry: 'field:3', width: 'half', hidden: false, prefix: '$' });
  // Back at the width of the opening, the layout is unchanged again, because it is compared with
  // that and not marked as touched.
  tab.setWidth('field:3', 'third');
  expect(tab.body()).toEqual({});
});

test('a field that is added in the same dialog comes last, and is sent by its index', () => {
  const tab = openTab(layoutOf('title field:1 field:2 content field:3'));
  const { add, rename, remove, order } = tab.fields.getState();
  const key = add();
  rename(key, '心情');
  expect(tab.drawn()).toBe('標題 作者 建立時間 內容 定價 心情 |');
  // A new field alone does not change the layout. Only its width, set next, does.
  expect(tab.dirty()).toBe(false);
  tab.setWidth(key, 'full');
  expect(tab.sent()!.at(-1)).toBe('new-field:0/full');
  remove(order[0]!);
  // The width that was set for the removed field no longer counts, so the tab is clean again.
  remove(key);
  expect([tab.drawn(), tab.dirty()]).toEqual(['標題 建立時間 內容 定價 |', false]);
});

test('the settings of a card return when its field gets its former type again', () => {
  const tab = openTab(layoutOf('title field:1', { 'field:1': { prefix: '$' } }));
  const key = tab.fields.getState().order[0]!;
  tab.fields.getState().retype(key, 'checkbox');
  const settingsNow = () => tab.items().find((item) => item.key === 'field:1');
  expect(settingsNow()).toMatchObject({ settings: {} });
  // The prefix does not apply to a checkbox, but the slot still holds it. Setting `required`
  // meanwhile must not drop it.
  tab.setSettings('field:1', { required: true });
  tab.fields.getState().retype(key, 'string');
  expect(settingsNow()).toMatchObject({ settings: { prefix: '$', required: true } });
});

test.each([
  ['B A', 'A B X', 'B X A'],
  ['B A', 'X A B', 'X B A'],
])('if the shown entries are sorted as "%s", the whole list "%s" becomes "%s"', (drawn, all, ordered) => {
  // An entry that is not shown stays behind the one before it: X follows B in "A B X" and moves
  // along with it. With nothing before it, as in "X A B", it stays first.
  expect(inDrawnOrder(drawn.split(' '), all.split(' '), (key) => key).join(' ')).toBe(ordered);
});
