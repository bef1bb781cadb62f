/** The word of an app's addresses that opens a view's settings. */
export const VIEW_SETTING_SECTION = 'setting';

/** The tab of the settings that imports and exports the view's rows. */
export const TRANSFER_TAB = 'transfer';

/** The address of one view's settings on an app's page. The box reads its tab from the query `tab`. */
export function viewSettingPath(page: string, viewId: string): string {
  return `/${page}/${VIEW_SETTING_SECTION}/${encodeURIComponent(viewId)}`;
}
