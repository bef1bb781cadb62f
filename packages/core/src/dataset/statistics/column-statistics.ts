import type { StatisticGroup } from '../../custom-table/field/formula-statistic-groups';

/** The groups of column statistics, in the order of the menu. */
export const STATISTIC_GROUPS = {
  count: { label: '計數' },
  percent: { label: '百分比' },
  calculate: { label: '計算' },
  date: { label: '日期' },
} satisfies Record<StatisticGroup, { label: string }>;

/**
 * The types of column statistics. The site calculates them for the rows that match the filter, and uses these names in
 * its responses. A ticked check box counts as filled, and others as empty.
 */
export const COLUMN_STATISTICS = {
  count_all: { label: '筆數', group: 'count' },
  count_filled: { label: '已填', group: 'count' },
  count_empty: { label: '未填', group: 'count' },
  count_unique: { label: '不同值', group: 'count' },
  // A fraction of all rows, from 0 to 1.
  percent_filled: { label: '已填比例', group: 'percent' },
  percent_empty: { label: '未填比例', group: 'percent' },
  sum: { label: '總和', group: 'calculate' },
  average: { label: '平均', group: 'calculate' },
  median: { label: '中位數', group: 'calculate' },
  min: { label: '最小', group: 'calculate' },
  max: { label: '最大', group: 'calculate' },
  range: { label: '全距', group: 'calculate' },
  // An instant. For a range, the earliest start and the latest end.
  earliest: { label: '最早', group: 'date' },
  latest: { label: '最晚', group: 'date' },
  // `{ from, to }`, with the earliest and the latest instant.
  date_range: { label: '日期範圍', group: 'date' },
} as const satisfies Record<string, { label: string; group: StatisticGroup }>;

export type ColumnStatistic = keyof typeof COLUMN_STATISTICS;

/** A newer site may send a type that this build does not know. */
export const isColumnStatistic = (kind: string | null | undefined): kind is ColumnStatistic =>
  kind != null && Object.hasOwn(COLUMN_STATISTICS, kind);
