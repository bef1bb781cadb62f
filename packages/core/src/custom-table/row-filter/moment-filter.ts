import type { FieldFilterValue, FieldFilterValueOf } from './field-filter';
import type { FilterLine } from './filter-line';

/** The value of a 日期時間 line after one of its two pickers reported a pick. Null once neither side holds a moment. */
export function momentFilterOf(
  { fieldType }: Pick<FilterLine, 'fieldType'>,
  side: 'from' | 'to',
  /** A picker reports a text, or null once it is emptied. */
  picked: unknown,
  value: FieldFilterValue | null | undefined,
): FieldFilterValueOf<'moment'> | null {
  const { from, to } = value?.kind === 'moment' ? value : { from: null, to: null };
  const sides = { from, to, [side]: typeof picked === 'string' ? picked : null };
  return sides.from === null && sides.to === null ? null : { kind: 'moment', fieldType, ...sides };
}
