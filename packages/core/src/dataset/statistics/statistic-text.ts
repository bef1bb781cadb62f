import { atFirstUse } from '../../value/at-first-use';
import { withAffix } from '../../custom-table/field-layout/field-affix';
import { parseFieldDatetime } from '../../datetime/datetime-field';
import { segmentText, timeOf } from '../../datetime/datetime-picker-value';
import { isPlainRecord } from '../../value/is-plain-record';
import type { GridColumn } from '../columns/grid-column';
import type { ColumnStatistic } from './column-statistics';
import { lengthText } from './length-text';

/** Shown if there is no result, or if it may be out of date. */
export const NO_FIGURE = '—';

type Column = Pick<GridColumn, 'field' | 'affix'>;

const count = atFirstUse(() => new Intl.NumberFormat('zh-TW', { maximumFractionDigits: 0 }));
const share = atFirstUse(
  () => new Intl.NumberFormat('zh-TW', { style: 'percent', maximumFractionDigits: 1 }),
);
/** Shows all digits of a value, but not the rounding errors of binary fractions, such as 0.30000000000000004. */
const exact = atFirstUse(() => new Intl.NumberFormat('zh-TW', { maximumFractionDigits: 10 }));
/** Two decimal places, or more for a small number. */
const rounded = atFirstUse(
  () =>
    new Intl.NumberFormat('zh-TW', {
      maximumFractionDigits: 2,
      maximumSignificantDigits: 3,
      roundingPriority: 'morePrecision',
    }),
);

type Writer = (value: unknown, column: Column) => string | null;

const written =
  (format: () => Intl.NumberFormat): Writer =>
  (value) =>
    Number.isFinite(value) ? format().format(value as number) : null;

const withColumnAffix =
  (write: Writer): Writer =>
  (value, column) => {
    const text = write(value, column);
    return text === null ? null : withAffix(text, column.affix);
  };

const momentText: Writer = (value, column) => {
  const moment = typeof value === 'string' ? parseFieldDatetime(value) : null;
  return moment && segmentText(moment, timeOf(moment), keepsTime(column));
};

const spanText: Writer = (value, column) => {
  if (!isPlainRecord(value)) return null;
  const { from, to } = value;
  return typeof from === 'string' && typeof to === 'string'
    ? lengthText({ from, to }, keepsTime(column))
    : null;
};

const TEXTS: Record<ColumnStatistic, Writer> = {
  count_all: written(count),
  count_filled: written(count),
  count_empty: written(count),
  count_unique: written(count),
  percent_filled: written(share),
  percent_empty: written(share),
  sum: withColumnAffix(written(exact)),
  average: withColumnAffix(written(rounded)),
  median: withColumnAffix(written(exact)),
  min: withColumnAffix(written(exact)),
  max: withColumnAffix(written(exact)),
  range: withColumnAffix(written(exact)),
  earliest: momentText,
  latest: momentText,
  date_range: spanText,
};

/** The text of a result, for the line of statistics under the grid and for 彙總 fields. */
export const statisticText = (kind: ColumnStatistic, value: unknown, column: Column): string =>
  TEXTS[kind](value, column) ?? NO_FIGURE;

const keepsTime = ({ field }: Column) => !(field?.type === 'datetime' && field.datetime_mode === 'date');
