/*
 * Draws the field editor for a table of books: one saved field of each type, fields just added,
 * fields whose target can't be found, and a read-only list. Cards loads the given fields into a
 * new store, adds any unsaved ones and opens them all before the editor first renders. The
 * relation and rollup settings refer by id to the tables in CATALOG and to the positions in SAVED,
 * so those have to change together.
 */
import { FieldEditor } from '@velmora/app-shared/custom-table/fields/field-editor';
import { ThisTableContext } from '@velmora/app-shared/custom-table/fields/settings/this-table-context';
import type { CustomTableFieldType } from '@velmora/core/custom-table/field/field-type';
import { FIELD_TYPE_NAMES } from '@velmora/core/custom-table/field/field-type-names';
import { customTableShape } from '@velmora/core/custom-table/table/custom-table';
import { tableCatalogOf } from '@velmora/core/custom-table/table/table-catalog';
import { createFieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';
import { TableCatalogContext } from '@velmora/hooks/custom-table/use-table-list';
import * as v from 'valibot';
import { useState } from 'react';
import type { ExampleGroup } from './example-group';
import { Page } from './field-inputs';

/**
 * Fields are plain objects to the compiler, so mistakes surface only when parsing throws: at
 * import for AUTHORS and ORDERS, and on the first render of Cards for its fields. Extra properties
 * come last and can replace the defaults.
 */
const table = (id: string, name: string, fields: object[], rest = {}) =>
  v.parse(customTableShape, { id, name, fields, reader_is_member: true, is_mine: true, ...rest });

/**
 * The relation in SETTINGS points at this table, and the rollup sums its field 92, the fee.
 * Renumbering that field means changing "field:92" as well.
 */
const AUTHORS = table(
  'authors',
  '作者',
  [
    { id: 91, name: '信箱', type: 'email' },
    { id: 92, name: '稿費', type: 'number' },
  ],
  { can_edit_fields: true },
);
/**
 * Has no fields and, unlike AUTHORS, is not marked as having editable fields.
 */
const ORDERS = table('orders', '進貨單', []);

/**
 * "kids" has a name long enough to test narrow spaces, and "plain" gets no colour in SETTINGS.
 */
const OPTIONS = [
  { id: 'sea', name: '海洋' },
  { id: 'local', name: '地方誌' },
  { id: 'kids', name: '給孩子和陪他們讀的大人：港口、漁市場和沿著海邊的每一條路' },
  { id: 'plain', name: '其他' },
];

/** The saved settings of a field of each type. */
const SETTINGS: Partial<Record<CustomTableFieldType, object>> = {
  checkbox: { checkbox_style: 'toggle', checkbox_true_text: '在架上', checkbox_false_text: '在倉庫' },
  datetime: {
    datetime_mode: 'range',
    datetime_same_day: true,
    datetime_min_time: '09:00',
    datetime_max_time: '18:07',
  },
  select: { options: OPTIONS, option_colors: { sea: 'blue', local: 'green', kids: 'orange' } },
  relation: { relation_table_id: 'authors', relation_pair: true, relation_pair_name: '著作' },
  rollup: { rollup_relation_field_id: 11, rollup_read_field: 'field:92', rollup_calculation: 'sum' },
  formula: { formula: 'prop("定價") * 0.9' },
};
const TYPES = Object.keys(FIELD_TYPE_NAMES) as CustomTableFieldType[];
/**
 * The id is the position in FIELD_TYPE_NAMES plus one. The rollup in SETTINGS names relation field
 * 11, so it depends on which type is eleventh there; reordering the names changes what it refers
 * to.
 */
const SAVED = TYPES.map((type, at) => ({
  id: at + 1,
  name: FIELD_TYPE_NAMES[type],
  type,
  ...SETTINGS[type],
}));

/**
 * Neither "gone" nor "closed" is in CATALOG, but only the first is marked as broken, so the two
 * cases can be told apart. Each has a rollup that depends on it: field 4 goes through field 1, and
 * field 3 through field 2. "signature" is not a known field type.
 */
const BROKEN = [
  { id: 1, name: '出版社', type: 'relation', relation_table_id: 'gone', broken: 'target_table_gone' },
  { id: 2, name: '印刷廠', type: 'relation', relation_table_id: 'closed', relation_pair: true },
  {
    id: 3,
    name: '平均報價',
    type: 'rollup',
    rollup_relation_field_id: 2,
    rollup_read_field: 'field:5',
    rollup_calculation: 'average',
  },
  {
    id: 4,
    name: '地址',
    type: 'rollup',
    rollup_relation_field_id: 1,
    rollup_read_field: 'title',
    rollup_calculation: 'show_values',
    broken: 'target_table_gone',
  },
  { id: 5, name: '簽名', type: 'signature' },
];

function Cards({
  fields,
  types = [],
  readonly = false,
}: {
  fields: object[];
  types?: readonly CustomTableFieldType[];
  readonly?: boolean;
}) {
  // The initializer runs once per mount, so edits survive a re-render, and changed props don't
  // reload the store. Loading comes first, then each unsaved field is added and given its type
  // through the key that add returns.
  const [store] = useState(() => {
    const list = createFieldListStore();
    list.getState().load(table('books', '書', fields));
    for (const type of types) {
      const key = list.getState().add();
      list.getState().retype(key, type);
    }
    // The order is read again after the additions, so the new fields are opened along with the
    // loaded ones.
    for (const key of list.getState().order) list.getState().setOpen(key, true);
    return list;
  });
  // This catalog must sit inside Page, which provides one of its own; the inner one wins, so the
  // editor sees the authors and orders.
  return (
    <Page>
      <TableCatalogContext value={CATALOG}>
        <ThisTableContext value={{ id: 'books', readName: () => '書' }}>
          <div className="max-w-3xl">
            <FieldEditor store={store} readonly={readonly} />
          </div>
        </ThisTableContext>
      </TableCatalogContext>
    </Page>
  );
}
/**
 * Declared after Cards but read only when Cards renders, by which time it is set.
 */
const CATALOG = tableCatalogOf({ loaded: true, tables: [AUTHORS, ORDERS], projects: [] });

export default [
  { title: '每一種型態', Examples: () => <Cards fields={SAVED} />, isWide: true },
  {
    title: '還沒儲存的欄位',
    // Starts from an empty table, so all five cards are fields that were added to the store and
    // not loaded into it.
    Examples: () => <Cards fields={[]} types={['select', 'relation', 'rollup', 'datetime', 'checkbox']} />,
    isWide: true,
  },
  { title: '對象不見了，或讀不到', Examples: () => <Cards fields={BROKEN} />, isWide: true },
  { title: '只能看', Examples: () => <Cards fields={SAVED} readonly />, isWide: true },
] satisfies ExampleGroup[];
