import type { DatasetView } from '../../table-view/table-view';
import { columnToken, type GridColumn } from '../columns/grid-column';
import type { ColumnFigures } from './column-figures';
import { COLUMN_STATISTICS, isColumnStatistic } from './column-statistics';
import { statisticPicks } from './statistic-picks';
import { NO_FIGURE, statisticText } from './statistic-text';

export interface StatisticCell {
  label: string;
  text: string;
}

/** By column id. A column without an entry has an empty cell. */
export type StatisticLine = Map<string, StatisticCell>;

/** The results that were read last. */
export interface ReadFigures {
  figures: ColumnFigures;
  /** The view for which the results were read. */
  figuresViewId: string | null;
  /** Whether the last read failed. */
  failed: boolean;
}

interface StatisticBasis extends ReadFigures {
  columns: readonly GridColumn[];
  picks: ReadonlyMap<string, string>;
  shownViewId: string;
}

/** Null if no shown column has a statistic, or if no view is shown. */
export const viewStatisticLine = (
  view: Pick<DatasetView, 'id' | 'column_statistics'> | null,
  columns: readonly GridColumn[],
  read: ReadFigures,
): StatisticLine | null =>
  view && statisticLineOf({ ...read, columns, picks: statisticPicks(view, columns), shownViewId: view.id });

/** Never shows a result of another view or another statistic, or one that could not be updated. */
function statisticLineOf(basis: StatisticBasis): StatisticLine | null {
  const { columns, picks, figures, failed, figuresViewId, shownViewId } = basis;
  const isTrusted = !failed && figuresViewId === shownViewId;

  const line: StatisticLine = new Map();
  for (const column of columns) {
    const kind = picks.get(column.id);
    if (!isColumnStatistic(kind)) continue;
    const figure = isTrusted ? figures[columnToken(column) ?? ''] : undefined;
    const text = figure?.kind === kind ? statisticText(kind, figure.value, column) : NO_FIGURE;
    line.set(column.id, { label: COLUMN_STATISTICS[kind].label, text });
  }
  return line.size > 0 ? line : null;
}
