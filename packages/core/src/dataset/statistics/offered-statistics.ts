/*
 * Decides which statistics a column's menu offers. The field's type gives the suitable groups, and
 * groupsWhere then fills each one with its statistics. The order follows the two constant tables,
 * not the list that statisticGroupsOf returns.
 */
import type { CustomTableField } from '../../custom-table/field/custom-table-field';
import { fieldTypeTraits } from '../../custom-table/field/field-type-traits';
import type { StatisticGroup } from '../../custom-table/field/formula-statistic-groups';
import { holdsNoValue, type GridColumn } from '../columns/grid-column';
import { COLUMN_STATISTICS, STATISTIC_GROUPS, type ColumnStatistic } from './column-statistics';

export interface OfferedGroup {
  group: StatisticGroup;
  label: string;
  kinds: { kind: ColumnStatistic; label: string }[];
}

/** The statistics in the column's menu. */
export const offeredGroups = (column: Pick<GridColumn, 'kind' | 'field'>): OfferedGroup[] => {
  // The columns without data must be stopped here: their field is null too, so statisticGroupsOf
  // would treat them as 標題 and offer counts and percentages.
  const groups = holdsNoValue(column) ? [] : statisticGroupsOf(column.field);
  return groupsWhere((group) => groups.includes(group));
};

/** The groups that suit the values of a field. `field` is null for 標題. */
export function statisticGroupsOf(field: CustomTableField | null): readonly StatisticGroup[] {
  if (!field) return ['count', 'percent'];
  const traits = fieldTypeTraits(field.type);
  if (!traits.offersStatistics) return [];
  // A type's own function takes precedence over statisticReads, and can answer differently for two
  // fields of one type.
  if (traits.statisticGroupsOf) return traits.statisticGroupsOf(field);
  if (traits.statisticReads === 'numbers') return ['count', 'percent', 'calculate'];
  return traits.statisticReads === 'instants' ? ['count', 'percent', 'date'] : ['count', 'percent'];
}

export const groupsWhere = (isOffered: (group: StatisticGroup) => boolean): OfferedGroup[] =>
  entriesOf(STATISTIC_GROUPS).flatMap(([group, { label }]) => {
    if (!isOffered(group)) return [];
    const kinds = entriesOf(COLUMN_STATISTICS)
      .filter(([, statistic]) => statistic.group === group)
      .map(([kind, statistic]) => ({ kind, label: statistic.label }));
    return [{ group, label, kinds }];
  });

/**
 * Object.entries types its keys as plain strings, so the cast restores the exact key type.
 */
const entriesOf = <Key extends string, Value>(record: Record<Key, Value>) =>
  Object.entries(record) as [Key, Value][];
