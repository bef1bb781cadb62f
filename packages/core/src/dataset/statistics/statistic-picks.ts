import type { DatasetView } from '../../table-view/table-view';
import type { ColumnSettingSave } from '../columns/column-settings';
import { columnToken, columnTokenById, type GridColumn } from '../columns/grid-column';
import { isColumnStatistic, type ColumnStatistic } from './column-statistics';

type Picks = Pick<DatasetView, 'column_statistics'>;

/** The menu option for no statistic. */
export const NO_STATISTIC_WORD = '無';

/** The statistic of each column in the view, by column id. A newer site may send one that this build does not know. */
export const statisticPicks = (view: Picks, columns: readonly GridColumn[]): Map<string, string> =>
  new Map(
    columns.flatMap((column) => {
      const kind = pickOf(view, columnToken(column));
      return kind === null ? [] : [[column.id, kind] as const];
    }),
  );

/** Whether there is any statistic to read. */
export const holdsAPick = (picks: ReadonlyMap<string, string>): boolean =>
  [...picks.values()].some(isColumnStatistic);

/** Null if the column already has this statistic. */
export function statisticChange(
  view: Picks,
  columns: readonly GridColumn[],
  columnId: string,
  kind: ColumnStatistic | null,
): ColumnSettingSave | null {
  const token = columnTokenById(columns, columnId);
  if (!token || pickOf(view, token) === kind) return null;
  const { [token]: _, ...others } = view.column_statistics;
  return {
    change: { column_statistics: kind ? { ...others, [token]: kind } : others },
    request: { column_statistic: { column: token, kind } },
  };
}

const pickOf = ({ column_statistics: picks }: Picks, token: string | null): string | null =>
  token !== null && Object.hasOwn(picks, token) ? picks[token]! : null;
