import type { TrackShares } from '../canvas/drag-tracks';
import { DATA_PANE_TITLES } from '../node-data/pane-views';

/** The columns of the run panel, from left to right. */
export const RUN_COLUMNS = ['history', 'result', 'input', 'output'] as const;
export type RunColumn = (typeof RUN_COLUMNS)[number];

export const RUN_COLUMN_TITLES: Record<RunColumn, string> = {
  history: '執行紀錄',
  result: '執行結果',
  ...DATA_PANE_TITLES,
};

export const EQUAL_SHARES: TrackShares<RunColumn> = { history: 1, result: 1, input: 1, output: 1 };

/** If all columns are switched off, all are shown, because the panel would be empty otherwise. */
export function shownColumns(isOn: (column: RunColumn) => boolean): readonly RunColumn[] {
  const on = RUN_COLUMNS.filter(isOn);
  return on.length > 0 ? on : RUN_COLUMNS;
}
