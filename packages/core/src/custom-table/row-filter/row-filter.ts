import { isPlainRecord } from '../../value/is-plain-record';
import type { FieldFilterKind, FieldFilterValue, PickedPerson, RowFilter } from './field-filter';
import { KINDS, type KindRules } from './filter-kind-rules';
import { takesPresence, type FilterLine } from './filter-line';
import type { FieldFilterWire, RowFilterWire } from './row-filter-wire';

export const isFieldFilterActive = (value: FieldFilterValue): boolean => rulesOf(value.kind).isActive(value);

/** How many lines of the filter narrow the rows. */
export const activeCount = (filter: RowFilter): number => activeLinesOf(filter).length;

/** The filter as a read sends it. Null when no line narrows the rows. */
export function toWire(filter: RowFilter): RowFilterWire | null {
  const lines = activeLinesOf(filter).map(([key, value]) => [key, wireOf(value)] as const);
  return lines.length > 0 ? { filters: Object.fromEntries(lines) } : null;
}

/** Reads what the device kept for a line. Null when it no longer fits the line. */
export function readLineFilter(raw: unknown, line: FilterLine): FieldFilterValue | null {
  const kind = kindReading(raw, line);
  return kind && valueOf(kind, raw, line);
}

/**
 * Reads a wire, or a Default Filter Value, as a value of the line. Null when it does not fit the line, or does not
 * narrow its rows any more. `person` is the signed-in person.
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

/** The value as a view's card keeps it: its wire, and the names of what it picks. */
export const asDefaultFilter = (value: FieldFilterValue): Record<string, unknown> => ({
  ...wireOf(value),
  ...rulesOf(value.kind).keptBeside?.(value),
});

const wireOf = (value: FieldFilterValue): FieldFilterWire => rulesOf(value.kind).toWire(value);

const activeLinesOf = (filter: RowFilter) =>
  Object.entries(filter).filter(([, value]) => isFieldFilterActive(value));

/** The rules of a kind, for a value that is known to be of it. */
const rulesOf = (kind: FieldFilterKind) => KINDS[kind] as KindRules<object>;

/** 空值 and 非空值 may stand on a line of another kind. */
function kindReading(raw: unknown, line: FilterLine): FieldFilterKind | null {
  if (!isPlainRecord(raw) || !Object.hasOwn(raw, 'presence')) return line.kind;
  return takesPresence(line) ? 'presence' : null;
}

function valueOf(kind: FieldFilterKind, raw: unknown, line: FilterLine): FieldFilterValue | null {
  const parts = isPlainRecord(raw) ? rulesOf(kind).read(raw, line) : null;
  return parts && ({ kind, fieldType: line.fieldType, ...parts } as FieldFilterValue);
}
