import { isColumnStatistic } from '../../dataset/statistics/column-statistics';
import { statisticText } from '../../dataset/statistics/statistic-text';
import { isPlainRecord } from '../../value/is-plain-record';
import { textOrNull } from '../../text/text-or-null';
import type { CustomTableField } from './custom-table-field';
import type { RollupTarget } from './rollup-target';
import { isShowCalculation } from './show-calculations';

/** The value of a 彙總 field as the site answers it. Null while it cannot be worked out. */
export interface RollupFieldValue {
  calculation: string;
  /** Of a Column Statistic. */
  figure?: unknown;
  /** Of a calculation that shows what it reads. */
  values?: unknown[];
  /** The value in the site's own words. */
  words?: string;
}

export type RollupValueDrawing =
  | { kind: 'nothing' }
  | { kind: 'text'; text: string }
  /** Each value is drawn read-only, as one of `field`. */
  | { kind: 'items'; field: CustomTableField; values: unknown[] };

export function rollupValueDrawing(value: unknown, target: RollupTarget | null): RollupValueDrawing {
  if (!isPlainRecord(value) || typeof value.calculation !== 'string') return { kind: 'nothing' };
  const { calculation, figure, values } = value;
  const inWords: RollupValueDrawing = { kind: 'text', text: textOrNull(value.words) ?? '' };

  if (!target) return inWords;
  const field = target === 'title' ? null : target;
  if (isColumnStatistic(calculation))
    return { kind: 'text', text: statisticText(calculation, figure, { field }) };
  if (!field || !isShowCalculation(calculation)) return inWords;
  return Array.isArray(values) && values.length > 0 ? { kind: 'items', field, values } : { kind: 'nothing' };
}
