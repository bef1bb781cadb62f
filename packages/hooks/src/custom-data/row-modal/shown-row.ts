/*
 * Derives what a dialog shows of its row from three getters, `row`, `view` and `table`, which are
 * called again on each use. The row first passes through `readerRowOf` with the view, and layout,
 * values and edit rights are all worked out from that result. Only the layout is kept between
 * calls.
 */
import type { BoxRow, FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import {
  editsCard,
  mayEditRow,
  readerRowOf,
  rowModalLayout,
  shownFieldValues,
  visibleFieldsOf,
} from '@velmora/core/custom-data/row/reader-row';
import { TITLE_AND_BODY } from '@velmora/core/custom-data/row/row-view-defaults';
import { cardName } from '@velmora/core/custom-data/row-modal/required-cards';
import { fieldIdOf, type FieldLayoutToken } from '@velmora/core/custom-table/field-layout/field-layout';
import type { RowLayoutEntry } from '@velmora/core/custom-table/field-layout/row-layout';
import { viewRefOf, type ViewRef } from '@velmora/core/table-view/view-ref';
import type { RowModalParts } from './row-modal-parts';

/** The open row as the person sees it in the view. The functions always return current values. */
export interface ShownRow {
  /** The view that all requests for the row contain. */
  through(): ViewRef | null;
  layout(): readonly RowLayoutEntry[];
  values(pending: FieldValues): FieldValues;
  mayEdit(): boolean;
  editsCard(token: FieldLayoutToken): boolean;
  nameOf(token: FieldLayoutToken): string;
}

export function createShownRow({
  row,
  view,
  table,
}: Pick<RowModalParts, 'row' | 'view' | 'table'>): ShownRow {
  const readerRow = (): BoxRow => readerRowOf(row(), view());

  // Cached, because the layout is needed at every keystroke but rarely changes.
  let laidOut: { from: unknown[]; layout: readonly RowLayoutEntry[] } | null = null;

  function layout(): readonly RowLayoutEntry[] {
    const [tableNow, fieldLayout, reader] = [table(), view()?.field_layout ?? null, readerRow()];
    // Without a table the default layout is returned and the cache stays as it is.
    if (!tableNow) return TITLE_AND_BODY;
    const from = [tableNow, fieldLayout, reader.field_access];
    // The parts are compared by identity, so a new but equal `field_access` object causes a new
    // layout, while a change to other parts of the row does not. On the first call `laidOut` is
    // null, which also leads here.
    if (!laidOut?.from.every((part, index) => part === from[index]))
      laidOut = { from, layout: rowModalLayout({ table: tableNow, fieldLayout, row: reader }).layout };
    return laidOut.layout;
  }

  return {
    through: () => viewRefOf(view()),
    layout,
    values(pending) {
      const reader = readerRow();
      return shownFieldValues(reader, visibleFieldsOf(table() ?? { fields: [] }, reader), pending);
    },
    mayEdit: () => mayEditRow(readerRow()),
    editsCard: (token) => editsCard(readerRow(), token),
    // `||` also passes over an empty field name, so the card's name is used then too.
    nameOf: (token) =>
      table()?.fields.find(({ id }) => id === fieldIdOf(token))?.name || cardName(layout(), token),
  };
}
