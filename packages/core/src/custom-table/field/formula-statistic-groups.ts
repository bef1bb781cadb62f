import type { CustomTableField } from './custom-table-field';

/** The groups in which the statistics of a column are offered. */
export type StatisticGroup = 'count' | 'percent' | 'calculate' | 'date';

/** The groups beside 計數 and 百分比, which every result offers. */
const RESULT_TYPE_GROUPS = new Map<string, readonly StatisticGroup[]>([
  ['number', ['calculate']],
  ['date', ['date']],
]);

export function formulaStatisticGroups({
  formula_result_type: result,
  broken,
}: Pick<CustomTableField, 'formula_result_type' | 'broken'>): StatisticGroup[] {
  if (!result || broken) return [];
  return ['count', 'percent', ...(RESULT_TYPE_GROUPS.get(result) ?? [])];
}
