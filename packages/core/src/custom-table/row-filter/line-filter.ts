import type { FieldFilterKind, FieldFilterParts, FieldFilterValue, Presence } from './field-filter';
import type { FilterLine } from './filter-line';
import { isFieldFilterActive } from './row-filter';

/** What a control makes of the person's pick. Null when it leaves no row out, which empties the line. */
export function lineFilterOf<Kind extends FieldFilterKind>(
  { fieldType }: Pick<FilterLine, 'fieldType'>,
  kind: Kind,
  parts: FieldFilterParts[Kind],
): FieldFilterValue | null {
  const value = { kind, fieldType, ...parts } as FieldFilterValue;
  return isFieldFilterActive(value) ? value : null;
}

/** What the pick in front of a line's control says: 依條件, 空值 or 非空值. */
export type LineCondition = 'value' | Presence;

export const lineConditionOf = (value: FieldFilterValue | null): LineCondition =>
  value?.kind === 'presence' ? value.presence : 'value';
