/*
 * Calculates one figure for a column from the items of its rows. `figureOf` picks the function by
 * its kind, and the number and date statistics first flatten the column, so a row with three items
 * weighs three times as much as a row with one. Their two wrappers answer null for a column
 * without usable items, so the functions inside can rely on at least one.
 */
import type { ColumnStatistic } from '@velmora/core/dataset/statistics/column-statistics';
import { endOf, startOf } from './field-values';
import { roundedNumber } from './formula/formula-type';

/** Works out a statistic. `column` holds a list of items for each row. Null if there is nothing to calculate with. */
export const figureOf = (kind: ColumnStatistic, column: unknown[][]): unknown => FIGURES[kind](column);

const FIGURES: Record<ColumnStatistic, (column: unknown[][]) => unknown> = {
  count_all: (column) => column.length,
  count_filled: (column) => filled(column).length,
  count_empty: (column) => column.length - filled(column).length,
  // Compares items by their JSON text, since a `Set` would count two equal date ranges as
  // different objects.
  count_unique: (column) => new Set(column.flat().map((item) => JSON.stringify(item))).size,
  percent_filled: (column) => (column.length > 0 ? filled(column).length / column.length : null),
  percent_empty: (column) => (column.length > 0 ? 1 - filled(column).length / column.length : null),

  sum: ofNumbers((numbers) => roundedNumber(numbers.reduce((sum, each) => sum + each, 0))),
  average: ofNumbers((numbers) =>
    roundedNumber(numbers.reduce((sum, each) => sum + each, 0) / numbers.length),
  ),
  median: ofNumbers((numbers) => {
    // For four numbers `middle` is 1.5, so the items at 1 and 2 are averaged. For five it is 2,
    // and the same item is taken twice.
    const middle = (numbers.length - 1) / 2;
    return roundedNumber((numbers[Math.floor(middle)]! + numbers[Math.ceil(middle)]!) / 2);
  }),
  min: ofNumbers((numbers) => numbers[0]),
  max: ofNumbers((numbers) => numbers.at(-1)),
  range: ofNumbers((numbers) => roundedNumber(numbers.at(-1)! - numbers[0]!)),

  earliest: ofMoments(({ from }) => from),
  latest: ofMoments(({ to }) => to),
  date_range: ofMoments((span) => span),
};

const filled = (column: unknown[][]) => column.filter((items) => items.length > 0);

function ofNumbers(work: (ascending: number[]) => unknown) {
  return (column: unknown[][]) => {
    const numbers = column.flat().filter((item) => typeof item === 'number');
    return numbers.length > 0 ? work(numbers.sort((one, other) => one - other)) : null;
  };
}

function ofMoments(work: (span: { from: string; to: string }) => unknown) {
  return (column: unknown[][]) => {
    const items = column.flat();
    if (items.length === 0) return null;
    // Moments in the same ISO form sort as text in the order of time.
    const from = items.map(startOf).reduce((one, other) => (one < other ? one : other));
    const to = items.map(endOf).reduce((one, other) => (one > other ? one : other));
    return work({ from, to });
  };
}
