/*
 * Chooses how a rollup result is shown, from its calculation and the field it was read from. The
 * text sent along in `words` is the fallback wherever the result cannot be drawn from its own
 * data.
 */
import { isColumnStatistic } from '../../dataset/statistics/column-statistics';
import { statisticText } from '../../dataset/statistics/statistic-text';
import { isPlainRecord } from '../../value/is-plain-record';
import { textOrNull } from '../../text/text-or-null';
import type { CustomTableField } from './custom-table-field';
import type { RollupTarget } from './rollup-target';
import { isShowCalculation } from './show-calculations';

export type RollupValueDrawing =
  | { kind: 'nothing' }
  | { kind: 'text'; text: string }
  /** Each value is shown read-only, like a value of `field`. */
  | { kind: 'items'; field: CustomTableField; values: unknown[] };

export function rollupValueDrawing(value: unknown, target: RollupTarget | null): RollupValueDrawing {
  if (!isPlainRecord(value) || typeof value.calculation !== 'string') return { kind: 'nothing' };
  const { calculation, figure, values } = value;
  const inWords: RollupValueDrawing = { kind: 'text', text: textOrNull(value.words) ?? '' };

  if (!target) return inWords;
  const field = target === 'title' ? null : target;
  // Comes before the check for a field, because a statistic over titles has none and is still
  // written from its figure.
  if (isColumnStatistic(calculation))
    return { kind: 'text', text: statisticText(calculation, figure, { field }) };
  if (!field || !isShowCalculation(calculation)) return inWords;
  // An empty list shows nothing, even if `words` has a text.
  return Array.isArray(values) && values.length > 0 ? { kind: 'items', field, values } : { kind: 'nothing' };
}
