/*
 * Draws the field editor of a custom table, the question asked before saving, and the lists for
 * picking and hiding fields. The editor, the question and the pickers start from a store loaded
 * with the same sample table, some after a scripted set of changes. Every component creates its
 * own store or list when it mounts, so edits in one example don't reach another.
 */
import { FieldChangeConfirm } from '@velmora/app-shared/custom-table/fields/field-change-confirm';
import { FieldEditor } from '@velmora/app-shared/custom-table/fields/field-editor';
import { FieldPickSelect } from '@velmora/app-shared/custom-table/picks/field-pick-select';
import { TitlePickSelect } from '@velmora/app-shared/custom-table/picks/title-pick-select';
import { TwoPartCardList } from '@velmora/app-shared/custom-table/picks/two-part-card-list';
import { fieldListChangeRows } from '@velmora/core/custom-table/field-editor/field-change-rows';
import type { ListItem } from '@velmora/app-shared/custom-table/picks/two-part-item';
import { DIVIDER_KEY } from '@velmora/core/custom-table/field-layout/divider-key';
import { customTableShape } from '@velmora/core/custom-table/table/custom-table';
import { movedItems } from '@velmora/core/drag/drag-list';
import {
  createFieldListStore,
  type FieldListStore,
} from '@velmora/hooks/custom-table/field-editor/field-list-store';
import { createFieldPick } from '@velmora/hooks/table-view/picks/field-pick-store';
import { createTitlePicks } from '@velmora/hooks/table-view/picks/title-picks-store';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { useState } from 'react';
import * as v from 'valibot';
import type { ExampleGroup } from './example-group';
import { fieldOf, Page } from './field-inputs';
import { Opener } from './opener';

const OPTIONS = [
  { id: 'a', name: '海洋' },
  { id: 'b', name: '地方誌' },
];
/**
 * The ids are used again further down: `2` and 'field:1' in the pickers match the select field and
 * the first field here.
 */
const FIELDS = [
  fieldOf('string', { id: 1, name: '作者' }),
  fieldOf('select', { id: 2, name: '書區', options: OPTIONS }),
  fieldOf('datetime', { id: 3, name: '出版日期', datetime_mode: 'date' }),
  fieldOf('string', { id: 4, name: '舊書號', is_hidden: true }),
  fieldOf('barcode', { id: 5, name: '條碼' }),
  fieldOf('created_at', { id: 6, name: '建立時間' }),
];

/**
 * The table is loaded before `change` runs, because the keys handed to it come from the order in
 * the loaded state. `getState()` is called again for that reason; a snapshot from before loading
 * would not hold them. `v.parse` throws if the sample no longer fits the table shape.
 */
function openFields(change: (store: FieldListStore, keys: readonly string[]) => void = () => {}) {
  const store = createFieldListStore();
  const table = { id: 'books', name: '書籍', fields: FIELDS, fields_above_content: 3, title_label: '書名' };
  store.getState().load(v.parse(customTableShape, table));
  change(store, store.getState().order);
  return store;
}

/**
 * Takes the first two keys by position, so the order in the store decides which fields are renamed
 * and retyped. The empty defaults are there for the types, as an array may be shorter. One
 * snapshot of the state is enough, since only its functions are used.
 */
function makeManyChanges(store: FieldListStore, [author = '', area = '']: readonly string[]) {
  const { retype, rename, add, setOpen, toggleBuiltin } = store.getState();
  rename(author, '作者或譯者');
  retype(author, 'number');
  retype(area, 'formula');
  add();
  setOpen('builtin-content', true);
  toggleBuiltin('content');
}

/**
 * The function given to `useState` runs on mounting only, so the store outlives later renders, and
 * a change of `isChanged` afterwards has no effect.
 */
function Editor({ readonly, isChanged }: { readonly?: boolean; isChanged?: boolean }) {
  const [store] = useState(() => openFields(isChanged ? makeManyChanges : undefined));
  return (
    <Page>
      <div className="max-w-3xl">
        <FieldEditor store={store} readonly={readonly} />
      </div>
    </Page>
  );
}

/**
 * The rows are worked out from a store of its own that went through the same changes as the
 * changed editor, so both examples follow `makeManyChanges`. Only the resulting rows are kept.
 */
function Question() {
  const [changes] = useState(() => fieldListChangeRows(openFields(makeManyChanges).getState()));
  return (
    <Opener words="儲存會清除資料">
      {(close) => <FieldChangeConfirm changes={changes} onConfirm={close} onCancel={close} />}
    </Opener>
  );
}

/**
 * The keys are '0' to '3', and the third card has no name, to show how an empty one looks. `as
 * const` keeps the literal type of `kind`, which tells cards from the divider.
 */
const CARDS = ['書名', '作者', '', '舊書號'].map((name, at) => ({
  kind: 'card' as const,
  key: String(at),
  name,
}));
type Item = ListItem<(typeof CARDS)[number]>;

/**
 * Puts the divider before the last `hidden` cards. With 1 there are three cards, the divider and
 * one card; with 0 all four come first and the divider is last. Counting from the length matters
 * for 0, since `slice(0, -0)` would give an empty list.
 */
function TwoParts({ hidden }: { hidden: number }) {
  const [items, setItems] = useState<Item[]>(() => [
    ...CARDS.slice(0, CARDS.length - hidden),
    { kind: 'divider', key: DIVIDER_KEY },
    ...CARDS.slice(CARDS.length - hidden),
  ]);
  // The first card has the key '0' and can't be dragged. When `movedItems` gives no list, the old
  // one is returned and React has nothing to redraw.
  return (
    <TwoPartCardList
      items={items}
      canDrag={(key) => key !== '0'}
      onMove={(from, to) => setItems((before) => movedItems(before, from, to) ?? before)}
      renderControls={({ name }) => (
        <IconButton label={`隱藏${name}`}>
          <Icon name="eye" />
        </IconButton>
      )}
    />
  );
}

/**
 * Used both to create the colour pick and to draw its select, so the two agree on the field types
 * allowed.
 */
const SELECT = ['select'];

function Picks() {
  // All three are made in one step because both picks are built on the same field store, which is
  // also passed to the selects.
  const [{ fields, color, titles }] = useState(() => {
    const fields = openFields();
    return {
      fields,
      color: createFieldPick(fields, SELECT, 2),
      titles: createTitlePicks(fields, ['title', 'field:1']),
    };
  });
  return (
    <div className="flex flex-col gap-5">
      <TitlePickSelect id="example-title-picks" label="看板標題" picks={titles} fields={fields} />
      <FieldPickSelect label="看板顏色" pick={color} fields={fields} types={SELECT} />
    </div>
  );
}

export default [
  { title: '資料表的欄位', Examples: () => <Editor />, isWide: true },
  { title: '改過的欄位', Examples: () => <Editor isChanged />, isWide: true },
  { title: '只能看', Examples: () => <Editor readonly />, isWide: true },
  { title: '顯示和隱藏的欄位', Examples: () => <TwoParts hidden={1} /> },
  { title: '沒有隱藏的欄位', Examples: () => <TwoParts hidden={0} /> },
  { title: '視圖挑的欄位', Examples: Picks },
  { title: '儲存前的問題', Examples: Question },
] satisfies ExampleGroup[];
