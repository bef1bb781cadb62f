import type { DatasetView } from '../../table-view/table-view';
import type { ViewColumnsChange } from '../../table-view/view-endpoints';

const COLUMN_SETTING_KEYS = ['column_order', 'freeze_point', 'wrapped_columns', 'column_statistics'] as const;

type ColumnSettingKey = (typeof COLUMN_SETTING_KEYS)[number];

/** A change of the view's settings that was made in the header of the grid. It is shown at once. */
export type ColumnSettingChange = Partial<Pick<DatasetView, ColumnSettingKey>>;

export interface ColumnSettingSave {
  change: ColumnSettingChange;
  /**
   * The request that saves the change. If missing, the change itself is sent. It contains only one column, so that it
   * does not undo what somebody else changes in other columns.
   */
  request?: ViewColumnsChange;
}

export const isColumnSettingKey = (key: string): key is ColumnSettingKey =>
  (COLUMN_SETTING_KEYS as readonly string[]).includes(key);
