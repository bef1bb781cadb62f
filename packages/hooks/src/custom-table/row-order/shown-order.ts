/*
 * Turns the stored sort setting of a view into the order and grouping that a page can use now.
 * Lines and grouping are first matched with the current offers, then the grouping is tied to a
 * field of the table so that its hidden groups can be matched too. Without a setting, the same
 * path runs on undefined values.
 */
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import {
  dropGoneHidden,
  groupingOf,
  type GroupKind,
  type RowGroupingSetting,
} from '@velmora/core/custom-table/row-grouping/row-grouping';
import type { SortLine } from '@velmora/core/custom-table/row-order/sort-line';
import { sortLinesOf } from '@velmora/core/custom-table/row-order/sort-lines';
import type { SortOffer } from '@velmora/core/custom-table/row-order/sort-offers';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { SortSetting } from './sort-setting-store';

/** How a page sorts and groups its rows. */
export interface ShownOrder {
  offers: readonly SortOffer[];
  lines: readonly SortLine[];
  groupOffers: readonly SortOffer<GroupKind>[];
  grouping: RowGroupingSetting;
  groupField: CustomTableField | null;
}

export interface OrderChoice extends Pick<ShownOrder, 'offers' | 'groupOffers'> {
  /** Null if several tables or none are shown. */
  table: CustomTable | null;
}

/** The stored order, without fields that can no longer be used. */
export function shownOrderOf(
  kept: SortSetting | null,
  { offers, groupOffers, table }: OrderChoice,
): ShownOrder {
  const grouping = groupingOf(kept?.grouping, groupOffers);
  // Ids are compared as text because the grouping holds its field as a string. Without a match,
  // the grouping is passed on unchanged.
  const groupField = table?.fields.find(({ id }) => String(id) === grouping.field) ?? null;
  return {
    offers,
    lines: sortLinesOf(kept?.lines, offers),
    groupOffers,
    grouping: groupField ? dropGoneHidden(grouping, groupField) : grouping,
    groupField,
  };
}
