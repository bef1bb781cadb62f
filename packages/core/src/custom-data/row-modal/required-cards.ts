import type { FieldLayoutToken } from '../../custom-table/field-layout/field-layout';
import {
  layoutBodyName,
  layoutTitleName,
  type RowLayoutEntry,
} from '../../custom-table/field-layout/row-layout';
import { tokenOf } from '../row/reader-row';

type Layout = readonly RowLayoutEntry[];

/** The first empty required field that the person may not fill. Null if there is none. */
export const unfillableCard = (
  empty: readonly FieldLayoutToken[],
  editsCard: (token: FieldLayoutToken) => boolean,
): FieldLayoutToken | null => empty.find((token) => !editsCard(token)) ?? null;

/** The text that replaces the save hint while the row cannot be saved because required fields are empty. */
export const holdHint = (layout: Layout, unfillable: FieldLayoutToken | null): string =>
  unfillable === null
    ? '還有必填的欄位沒有填，填好才會儲存'
    : `「${cardName(layout, unfillable)}」必填，但只有其他人能填，所以修改不會儲存`;

/** The name of a field as the row's dialog shows it. */
export function cardName(layout: Layout, token: FieldLayoutToken): string {
  if (token === 'title') return layoutTitleName(layout);
  if (token === 'content') return layoutBodyName(layout);
  const entry = layout.find((each) => tokenOf(each) === token);
  return entry?.kind === 'field' ? entry.field.name : '';
}
