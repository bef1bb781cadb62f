/*
 * Draws the dataset's grid with made-up rows and puts the functions that the benchmarks call on
 * the global `listPage`. `createListPage` supplies the handling of the rows through `rowAt` and
 * `draw`, and the functions here act on the grid as a person would, with clicks, typed text and
 * pointer events. The layout, the cell edit and the ticks live outside React, in this module. So
 * they outlast a redraw, and a function that changes them has to put them back or leave them for
 * the next.
 */
import '@velmora/ui/theme.css';
import { RowGrid } from '@velmora/app-dataset/grid/row-grid';
import type { GridHandlers, GridLayout } from '@velmora/app-dataset/grid/row-grid-props';
import { useBoxWidth } from '@velmora/app-dataset/grid/use-box-width';
import { customDataRowShape, type CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { OPEN_COLUMN, TITLE_COLUMN, withTickColumn } from '@velmora/core/dataset/columns/grid-column';
import { createUnsavedRows } from '@velmora/hooks/custom-data/unsaved-rows/unsaved-rows';
import { createRowSelectionStore } from '@velmora/hooks/dataset/bulk/row-selection-store';
import { createCellEdit } from '@velmora/hooks/dataset/cells/cell-edit';
import { fieldOf, Page } from '@velmora/test-kit/examples/field-inputs';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import * as v from 'valibot';
import { createStore } from 'zustand/vanilla';
import { frames } from '../frames';
import { createListPage } from '../list-page';

const OPTIONS = {
  options: Array.from({ length: 12 }, (_, at) => ({ id: `o${at}`, name: `選項 ${at + 1}` })),
  option_colors: { o0: 'blue', o1: 'green', o2: 'orange' },
};
const PEOPLE = ['林怡君', '吳思穎', '陳柏翰'].map((name, at) => ({ id: `p${at}`, name, avatarUrl: null }));
const WORDS = '退潮之後的兩個小時，能看見的比一整年的水族館還多';

/**
 * Each entry has the settings of a field and a `value` that makes the cell for a row's number. The
 * same number gives the same cell, so rows can be made again at will.
 */
const KINDS = [
  { type: 'string', value: (at: number) => WORDS.repeat((at % 4) + 1) },
  { type: 'string', is_multiple: true, value: (at: number) => [`甲${at}`, '乙', '丙丁'] },
  { type: 'number', value: (at: number) => at * 37 },
  { type: 'select', ...OPTIONS, value: (at: number) => `o${at % 12}` },
  { type: 'select', ...OPTIONS, is_multiple: true, value: (at: number) => [`o${at % 3}`] },
  { type: 'datetime', value: (at: number) => new Date(1.7e12 + at * 864e5).toISOString() },
  { type: 'checkbox', value: (at: number) => at % 2 === 0 },
  { type: 'user', value: (at: number) => PEOPLE[at % 3] },
  { type: 'email', value: (at: number) => `reader${at}@books.example` },
  { type: 'phone', value: (at: number) => `02 2345 ${1000 + (at % 9000)}` },
  { type: 'created_at', value: (at: number) => new Date(1.7e12 + at * 36e5).toISOString() },
];

const MOST_FIELDS = 120;
const FIELDS = Array.from({ length: MOST_FIELDS }, (_, at) => {
  // The kinds repeat in order: there are 11, so field 12 is a plain text field again, like field
  // 1. `value` is taken out, so that `fieldOf` gets the settings alone.
  const { value, ...settings } = KINDS[at % KINDS.length]!;
  return { field: fieldOf(settings.type, { ...settings, id: at + 1, name: `欄位 ${at + 1}` }), value };
});

/**
 * The columns for opening, the title and the ticks come on top of `fieldCount`. More than
 * MOST_FIELDS gives no further columns, as there are no more fields to slice.
 */
const columnsOf = (fieldCount: number) =>
  withTickColumn([
    { id: OPEN_COLUMN, kind: 'open', label: '', field: null },
    { id: TITLE_COLUMN, kind: 'title', label: '標題', field: null },
    ...FIELDS.slice(0, fieldCount).map(({ field }) => ({
      id: String(field.id),
      kind: 'field' as const,
      label: field.name,
      field,
    })),
  ]);

/**
 * A row has values for all the fields, also those without a column, so the rows are the same
 * however many columns are shown.
 */
const rowAt = (at: number): CustomDataRow =>
  v.parse(customDataRowShape, {
    id: `row${at}`,
    custom_table_id: 'books',
    title: `第 ${at} 列`,
    field_values: Object.fromEntries(FIELDS.map(({ field, value }) => [field.id, value(at)])),
  });

/**
 * Shared by the layout, which shows the ticks, and by `onTickRow`, which sets them.
 */
const ticks = createRowSelectionStore();
/**
 * The box is left out because it is known only once the grid is on the page. Column 1 is the first
 * text field, whose text is up to four times WORDS, and it is wrapped.
 */
const layout: Omit<GridLayout, 'box'> = {
  columns: columnsOf(KINDS.length),
  widths: {},
  freezeAt: TITLE_COLUMN,
  wrapped: new Set(['1']),
  fieldWidths: new Map(),
  cellEdit: createCellEdit(() => true),
  cellSaves: { store: createStore(() => ({ resets: new Map() })), unsaved: createUnsavedRows() },
  ticks,
  sort: { directions: new Map(), canOrder: true },
  menus: { frozen: new Set(), wrapped: new Set(), statistics: new Map(), saving: false },
  canMoveColumns: true,
};
const ignore = () => {};
/**
 * Ticking is the one act with an effect. Changes to cells, titles, widths and columns are dropped,
 * so neither the rows nor the layout take them over.
 */
const handlers: GridHandlers = {
  onMore: ignore,
  onRetry: ignore,
  onCellChange: ignore,
  onTitleChange: ignore,
  onWidthChange: ignore,
  onOrderPress: ignore,
  onColumnMove: ignore,
  onFreeze: ignore,
  onWrap: ignore,
  onStatistic: ignore,
  onOpenRow: ignore,
  onTickRow: ({ id }, on) => ticks.getState().tick(id, on),
};

function Grid({ rows }: { rows: readonly CustomDataRow[] }) {
  const [boxRef, box] = useBoxWidth();
  // The layout is copied on each render, so the grid gets a new object with the measured box and
  // the columns that are set at that moment.
  return (
    <div ref={boxRef} id="box" className="min-h-0 flex-1 overflow-auto">
      <RowGrid
        layout={{ ...layout, box }}
        rows={{ rows, loading: false, tail: 'ended', readonly: false, groups: null }}
        handlers={handlers}
        line={null}
      />
    </div>
  );
}

const root = createRoot(document.getElementById('grid')!);
const draw = (rows: CustomDataRow[]) =>
  flushSync(() =>
    root.render(
      <Page>
        <Grid rows={rows} />
      </Page>,
    ),
  );

/**
 * Finds the row by a point 150 pixels from the left, halfway down the window, and then the element
 * within it. The row is therefore one that is in view, wherever the list is scrolled. If no row
 * lies there, it throws.
 */
const inMiddle = (selector: string) =>
  document
    .elementFromPoint(150, innerHeight / 2)!
    .closest('tr')!
    .querySelector<HTMLElement>(selector)!;

export type DatasetPage = typeof listPage;

const listPage = {
  ...createListPage({ rowAt, draw }),

  /** Opens the table with this many fields, `count` times. */
  async openFields(fieldCount: number, count: number) {
    const rows = Array.from({ length: 100 }, (_, at) => rowAt(at));
    for (let at = 0; at < count; at++) {
      // Takes the old table away, so that the next drawing mounts a new one instead of updating
      // it.
      flushSync(() => root.render(null));
      // Has to be set before `draw`, because the grid reads the layout while it renders. The
      // columns stay like this afterwards.
      layout.columns = columnsOf(fieldCount);
      draw(rows);
      await frames(2);
    }
  },
  async scrollSideways(_: number, count: number) {
    for (let at = 0; at < count; at++) {
      // Goes right in the first half and back in the second: 10 steps are five of each, and end
      // where they began. With an odd count there is one more step to the right.
      document.getElementById('box')!.scrollLeft += at < count / 2 ? 80 : -80;
      await frames(1);
    }
  },

  // The next measurement begins with the same page, because each of these functions reverts what it did. `tick` does so
  // if `count` is even.
  async openCell(count: number) {
    for (let at = 0; at < count; at++) {
      inMiddle('[data-column=title] button').click();
      await frames(2);
      // Ends the edit through the store, so that the next round opens the cell anew.
      layout.cellEdit.getState().end();
      await frames(2);
    }
  },
  // The cell is opened once and stays open for all the characters, so opening it weighs less the
  // more are typed.
  async type(count: number) {
    inMiddle('[data-column=title] button').click();
    await frames(2);
    for (let at = 0; at < count; at++) {
      document.execCommand('insertText', false, '字');
      await frames(1);
    }
    layout.cellEdit.getState().end();
    await frames(2);
  },
  async tick(count: number) {
    for (let at = 0; at < count; at++) {
      inMiddle('[data-test=row-tick]').click();
      await frames(1);
    }
  },
  async dragEdge(count: number) {
    // This is the edge of the first field's column, as field ids start at 1.
    const edge = document.querySelector('[data-test=column-edge][data-column="1"]')!;
    // The drag starts at 0, so the `clientX` of each later move is also the distance from the
    // start. The event has to bubble to reach React's listeners at the root.
    edge.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, clientX: 0 }));
    const mouse = { pointerType: 'mouse', buttons: 1 };
    for (let at = 0; at < count; at++) {
      // Dispatched on the window, not on the edge. The distance runs from 0 to 63 pixels in steps
      // of 7 and then starts again at 0, so the width keeps changing however many steps there are.
      dispatchEvent(new PointerEvent('pointermove', { ...mouse, clientX: (at % 10) * 7 }));
      await frames(1);
    }
    dispatchEvent(new PointerEvent('pointerup', { pointerType: 'mouse' }));
  },
};
Object.assign(globalThis, { listPage });
