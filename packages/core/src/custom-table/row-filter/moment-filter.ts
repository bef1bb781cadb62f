import type { FieldFilterValue, FieldFilterValueOf } from './field-filter';
import type { FilterLine } from './filter-line';

/** The filter for times after a change in one of its two pickers. Null if both are empty. */
export function momentFilterOf(
  { fieldType }: Pick<FilterLine, 'fieldType'>,
  side: 'from' | 'to',
  /** A text, or null if the picker was cleared. */
  picked: unknown,
  value: FieldFilterValue | null | undefined,
): FieldFilterValueOf<'moment'> | null {
  const { from, to } = value?.kind === 'moment' ? value : { from: null, to: null };
  const sides = { from, to, [side]: typeof picked === 'string' ? picked : null };
  return sides.from === null && sides.to === null ? null : { kind: 'moment', fieldType, ...sides };
}
