/*
 * Builds the list of things by which rows can be sorted: the title, then the table's fields, then
 * the times of the row. Fields pass through their sort kind, their key and the person's access
 * before they are offered. Keys stay unique, because stored sort lines are matched to offers by
 * key.
 */
import type { TableView } from '../../table-view/table-view';
import { enabledFields } from '../table/table-fields';
import { fieldTokenOf } from '../field-layout/field-layout';
import { showsTitle, titleNameOf } from '../table/builtin-names';
import type { CustomTable } from '../table/custom-table';
import { seesEntry, type FieldAccessMap } from '../table/field-access';
import { sortKeyOfField, sortKindOf, type SortKind } from './sort-kind';

/** An option for sorting or grouping. */
export interface SortOffer<Kind = SortKind> {
  /**
   * For grouping this is the field's id as text. For sorting it can also be `title`, `created_at`
   * or `updated_at`.
   */
  key: string;
  label: string;
  kind: Kind;
}

export const ROW_TIME_WORDS = { created_at: '建立時間', updated_at: '更新時間' };

export const TITLE_SORT_KEY = 'title';

const ROW_TIME_OFFERS: SortOffer[] = [
  { key: 'created_at', label: ROW_TIME_WORDS.created_at, kind: 'time' },
  { key: 'updated_at', label: ROW_TIME_WORDS.updated_at, kind: 'time' },
];

/** The options for sorting, in their default order. Only fields that the person may see are included. */
export function sortLineOffersOf(table: CustomTable, fieldAccess?: FieldAccessMap): SortOffer[] {
  const offers: SortOffer[] = [];
  if (showsTitle(table) && seesEntry(fieldAccess, 'title')) {
    offers.push({ key: TITLE_SORT_KEY, label: titleNameOf(table), kind: 'text' });
  }
  for (const field of enabledFields(table)) {
    const kind = sortKindOf(field);
    const key = sortKeyOfField(field);
    // Two fields of type `created_at` share one key, so only the first visible one is offered and
    // gives the label.
    const isNew = offers.every((offer) => offer.key !== key);
    if (kind && isNew && seesEntry(fieldAccess, fieldTokenOf(field.id))) {
      offers.push({ key, label: field.name, kind });
    }
  }
  // A row time is added only if no visible field has claimed its key, so hiding such a field
  // brings back the default label.
  return [...offers, ...ROW_TIME_OFFERS.filter(({ key }) => offers.every((offer) => offer.key !== key))];
}

export const viewSortOffersOf = (view: Pick<TableView, 'field_words'>, table: CustomTable): SortOffer[] =>
  sortLineOffersOf(table, view.field_words);
