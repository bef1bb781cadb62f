import { isPlainRecord } from '../../value/is-plain-record';
import type { FieldFilterKind, FieldFilterValue, PickedPerson, RowFilter } from './field-filter';
import { KINDS, type KindRules } from './filter-kind-rules';
import { takesPresence, type FilterLine } from './filter-line';
import type { FieldFilterWire, RowFilterWire } from './row-filter-wire';

export const isFieldFilterActive = (value: FieldFilterValue): boolean => rulesOf(value.kind).isActive(value);

/** The number of filter lines that exclude rows. */
export const activeCount = (filter: RowFilter): number => activeLinesOf(filter).length;

/** The filter for a request. Null if no line excludes rows. */
export function toWire(filter: RowFilter): RowFilterWire | null {
  const lines = activeLinesOf(filter).map(([key, value]) => [key, wireOf(value)] as const);
  return lines.length > 0 ? { filters: Object.fromEntries(lines) } : null;
}

/** Reads a stored value for a line. Null if it no longer suits the line. */
export function readLineFilter(raw: unknown, line: FilterLine): FieldFilterValue | null {
  const kind = kindReading(raw, line);
  return kind && valueOf(kind, raw, line);
}

/**
 * Converts a filter from the site, or a default filter, to a value of the line. Null if it does not suit the line or
 * excludes no rows. `person` is the signed-in person.
 */
export function fromWire(
  wire: unknown,
  line: FilterLine,
  person: PickedPerson | null,
): FieldFilterValue | null {
  const kind = kindReading(wire, line);
  if (!kind || !isPlainRecord(wire)) return null;
  const value = valueOf(kind, rulesOf(kind).fromWire(wire, person), line);
  return value && isFieldFilterActive(value) ? value : null;
}

/** The value as it is stored as a default filter: the filter for requests, and the names for its ids. */
export const asDefaultFilter = (value: FieldFilterValue): Record<string, unknown> => ({
  ...wireOf(value),
  ...rulesOf(value.kind).keptBeside?.(value),
});

const wireOf = (value: FieldFilterValue): FieldFilterWire => rulesOf(value.kind).toWire(value);

const activeLinesOf = (filter: RowFilter) =>
  Object.entries(filter).filter(([, value]) => isFieldFilterActive(value));

/** The rules for a kind. The caller knows that its value is of that kind. */
const rulesOf = (kind: FieldFilterKind) => KINDS[kind] as KindRules<object>;

/** The conditions 空值 and 非空值 are possible for several kinds. */
function kindReading(raw: unknown, line: FilterLine): FieldFilterKind | null {
  if (!isPlainRecord(raw) || !Object.hasOwn(raw, 'presence')) return line.kind;
  return takesPresence(line) ? 'presence' : null;
}

function valueOf(kind: FieldFilterKind, raw: unknown, line: FilterLine): FieldFilterValue | null {
  const parts = isPlainRecord(raw) ? rulesOf(kind).read(raw, line) : null;
  return parts && ({ kind, fieldType: line.fieldType, ...parts } as FieldFilterValue);
}
