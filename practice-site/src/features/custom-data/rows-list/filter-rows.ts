import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import type { FieldFilterKind } from '@velmora/core/custom-table/row-filter/field-filter';
import {
  fieldLineOf,
  takesPresence,
  TITLE_LINE_KEY,
  titleLineOf,
  type FilterLine,
} from '@velmora/core/custom-table/row-filter/filter-line';
import type { FieldFilterWire, FilterLinesWire } from '@velmora/core/custom-table/row-filter/row-filter-wire';
import { invalid } from '../../../kit/refusal';
import type { Site } from '../../../kit/site';
import { endOf, shownItemsOf, startOf } from '../field-values';
import { titleItems } from '../sent-value';
import type { StoredRow } from '../stored-row';

/** In a filter, this value means the person who reads the rows. */
const CURRENT_USER = 'current_user';

const NO_LABEL = { title_label: null };

type Passes = (row: StoredRow) => boolean;

/**
 * Reads the lines of a Row Filter for somebody who sees these fields. A line that the site does not know is refused,
 * since without it a Bulk Change would take rows that nobody saw.
 */
export function rowFilterOf(
  site: Site,
  lines: FilterLinesWire,
  fields: CustomTableField[],
  readerId: string,
): Passes {
  const errors: Record<string, string[]> = {};
  const tests = Object.entries(lines).map(([key, wire]): Passes => {
    const field = fields.find(({ id }) => String(id) === key);
    const line = key === TITLE_LINE_KEY ? titleLineOf(NO_LABEL) : field && fieldLineOf(field);
    const test = line && testOf(line, wire, readerId);
    if (test) return (row) => test(field ? shownItemsOf(site, row, field) : titleItems(row));
    errors[`filters.${key}`] = ['沒有這個篩選條件。'];
    return () => false;
  });
  if (Object.keys(errors).length > 0) throw invalid(errors);
  return (row) => tests.every((test) => test(row));
}

type TestsItems = (items: unknown[]) => boolean;

function testOf(line: FilterLine, wire: FieldFilterWire, readerId: string): TestsItems | undefined {
  const { presence } = wire;
  if (!presence) return TESTS[line.kind](wire, readerId);
  return takesPresence(line) ? (items) => items.length > 0 === (presence === 'notEmpty') : undefined;
}

type Test = (line: FieldFilterWire, readerId: string) => TestsItems | undefined;

const anyOf: Test = ({ any }, readerId) => {
  const wanted = any && new Set(any.map((id) => (id === CURRENT_USER ? readerId : id)));
  return wanted && ((items) => items.some((item) => wanted.has(String(item))));
};

const TESTS: Record<FieldFilterKind, Test> = {
  checkbox: ({ is }) => is && ((items) => items.length > 0 === (is === 'on')),
  text({ contains }) {
    const words = contains?.toLowerCase();
    return words === undefined
      ? undefined
      : (items) => items.some((item) => String(item).toLowerCase().includes(words));
  },
  number({ min, max }) {
    const [least, most] = [Number(min ?? -Infinity), Number(max ?? Infinity)];
    if (min === undefined && max === undefined) return undefined;
    return (items) => items.some((item) => Number(item) >= least && Number(item) <= most);
  },
  moment({ from, to }) {
    if (from === undefined && to === undefined) return undefined;
    const [first, last] = [Date.parse(from ?? '0001-01-01'), Date.parse(to ?? '9999-12-31')];
    return (items) =>
      items.some((item) => Date.parse(endOf(item)) >= first && Date.parse(startOf(item)) <= last);
  },
  option: anyOf,
  person: anyOf,
  rows: anyOf,
  // These fields can only be filtered by whether they are empty, which is the same for all kinds.
  presence: () => undefined,
};
