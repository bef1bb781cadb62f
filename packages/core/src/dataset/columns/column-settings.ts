import type { DatasetView } from '../../table-view/table-view';
import type { ViewColumnsChange } from '../../table-view/view-endpoints';

export const COLUMN_SETTING_KEYS = [
  'column_order',
  'freeze_point',
  'wrapped_columns',
  'column_statistics',
] as const;

type ColumnSettingKey = (typeof COLUMN_SETTING_KEYS)[number];

/** What a choice in the grid's head changes of the view, in the view's own form. It is drawn at once. */
export type ColumnSettingChange = Partial<Pick<DatasetView, ColumnSettingKey>>;

export interface ColumnSettingSave {
  change: ColumnSettingChange;
  /**
   * What the site is sent, when that is not the change itself: one column alone, so that the change undoes none that
   * another member makes to other columns meanwhile.
   */
  request?: ViewColumnsChange;
}

export const isColumnSettingKey = (key: string): key is ColumnSettingKey =>
  (COLUMN_SETTING_KEYS as readonly string[]).includes(key);
