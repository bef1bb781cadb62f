import { groupsWhere, statisticGroupsOf } from '../../dataset/statistics/offered-statistics';
import type { PickerOption } from '../../form/picker-option';
import type { RollupTarget } from '../field/rollup-target';
import { SHOW_CALCULATIONS } from '../field/show-calculations';

/** The calculations that a 彙總 offers for its 目標欄位. They are the column statistics of that field, in their groups. */
export function rollupCalculationGroups(target: RollupTarget | null): PickerOption[] {
  if (!target) return [];
  const offered = statisticGroupsOf(target === 'title' ? null : target);
  return [
    ...Object.entries(SHOW_CALCULATIONS).map(([value, { label }]) => ({ value, label })),
    ...groupsWhere((group) => offered.includes(group)).flatMap(({ label: group, kinds }) =>
      kinds.map(({ kind, label }) => ({ value: kind, label, group })),
    ),
  ];
}

export const offersCalculation = (target: RollupTarget, calculation: string | null): boolean =>
  rollupCalculationGroups(target).some(({ value }) => value === calculation);
