import { isPlainRecord } from '../../value/is-plain-record';
import type { CustomTable } from '../table/custom-table';
import type { FieldAccessMap } from '../table/field-access';
import type { PickedPerson, RowFilter } from './field-filter';
import { filterLinesOf, type FilterLine } from './filter-line';
import type { KeptRowFilters } from './kept-row-filters';
import { activeCount, fromWire, isFieldFilterActive, readLineFilter, toWire } from './row-filter';
import type { RowFilterBasis } from './row-filter-basis';
import type { RowFilterWire } from './row-filter-wire';

export interface ShownRowFilter {
  /** The default filters of the view. */
  start: RowFilter;
  /** The filter that the person has set. The default filters if they never set one. */
  own: RowFilter;
  /** The defaults of the lines that return to them when they are cleared. */
  switched: RowFilter;
  /** The filter that is shown and used for requests. */
  filter: RowFilter;
  /** The number of its lines that exclude rows. */
  count: number;
  wire: RowFilterWire | null;
  /** Whether the person has ever set the filter on this device. */
  isSet: boolean;
}

export function rowFilterOf(kept: KeptRowFilters, basis: RowFilterBasis): ShownRowFilter {
  const { key, table, fieldAccess, defaults = {}, switches = new Set<string>(), person = null } = basis;
  if (key === null || !table) {
    return { start: {}, own: {}, switched: {}, filter: {}, count: 0, wire: null, isSet: false };
  }
  const lines = filterLinesOf(table, fieldAccess);
  const isSet = Object.hasOwn(kept, key);
  const start = startingFilter(lines, defaults, person);
  const own = isSet ? readRowFilter(kept[key], table, fieldAccess) : start;
  const switched = keptDefaults(lines, defaults, switches, person);
  const filter = withKeptLines(own, switched);
  return { start, own, switched, filter, count: activeCount(filter), wire: toWire(filter), isSet };
}

/**
 * Reads a stored filter. Lines for fields that were deleted, hidden or changed to another type are dropped: they would
 * filter rows without a control to remove them, and the site would refuse every request.
 */
function readRowFilter(raw: unknown, table: CustomTable, fieldAccess?: FieldAccessMap): RowFilter {
  if (!isPlainRecord(raw)) return {};
  const lines = new Map(filterLinesOf(table, fieldAccess).map((line) => [line.key, line]));
  const filter: RowFilter = {};
  for (const [key, value] of Object.entries(raw)) {
    const line = lines.get(key);
    if (!line || !isPlainRecord(value) || value['fieldType'] !== line.fieldType) continue;
    const read = readLineFilter(value, line);
    if (read) filter[key] = read;
  }
  return filter;
}

function startingFilter(
  lines: readonly FilterLine[],
  defaults: Record<string, unknown>,
  person: PickedPerson | null,
): RowFilter {
  const filter: RowFilter = {};
  for (const line of lines) {
    const value = fromWire(defaults[line.key], line, person);
    if (value) filter[line.key] = value;
  }
  return filter;
}

const keptDefaults = (
  lines: readonly FilterLine[],
  defaults: Record<string, unknown>,
  switches: ReadonlySet<string>,
  person: PickedPerson | null,
): RowFilter =>
  startingFilter(
    lines.filter(({ key }) => switches.has(key)),
    defaults,
    person,
  );

/** Fills empty lines with the values in `kept`. */
function withKeptLines(filter: RowFilter, kept: RowFilter): RowFilter {
  const filled = { ...filter };
  for (const [key, value] of Object.entries(kept)) {
    const own = filter[key];
    if (!own || !isFieldFilterActive(own)) filled[key] = value;
  }
  return filled;
}
