import { groupsWhere, statisticGroupsOf } from '../../dataset/statistics/offered-statistics';
import type { RollupTarget } from '../field/rollup-target';
import { SHOW_CALCULATIONS } from '../field/show-calculations';

export interface CalculationGroup {
  /** Null for the calculations that show what they read. */
  label: string | null;
  options: { value: string; label: string }[];
}

/** What a 彙總 can work out over its 目標欄位: the statistics that a column of that field offers, under their names. */
export function rollupCalculationGroups(target: RollupTarget | null): CalculationGroup[] {
  if (!target) return [];
  const offered = statisticGroupsOf(target === 'title' ? null : target);
  return [
    {
      label: null,
      options: Object.entries(SHOW_CALCULATIONS).map(([value, { label }]) => ({ value, label })),
    },
    ...groupsWhere((group) => offered.includes(group)).map(({ label, kinds }) => ({
      label,
      options: kinds.map((each) => ({ value: each.kind, label: each.label })),
    })),
  ];
}

export const offersCalculation = (target: RollupTarget, calculation: string | null): boolean =>
  rollupCalculationGroups(target).some(({ options }) => options.some(({ value }) => value === calculation));
