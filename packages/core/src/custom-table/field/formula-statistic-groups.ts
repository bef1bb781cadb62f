import type { CustomTableField } from './custom-table-field';

/** The groups in which column statistics are offered. */
export type StatisticGroup = 'count' | 'percent' | 'calculate' | 'date';

/** The additional groups for each type of result. 計數 and 百分比 are always offered. */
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
