/** The word of an app's addresses that opens a view's settings. */
export const VIEW_SETTING_SECTION = 'setting';

// The tabs of the settings, as the address names them.
export const BASIC_TAB = 'basic';
export const FIELDS_TAB = 'fields';
export const LAYOUT_TAB = 'layout';
export const FIELD_PERMISSION_TAB = 'field-permission';
export const PERMISSION_TAB = 'permission';
export const SHARE_TAB = 'share';
/** Imports and exports the view's rows. */
export const TRANSFER_TAB = 'transfer';

/** The address of one view's settings on an app's page. The box reads its tab from the query `tab`. */
export function viewSettingPath(page: string, viewId: string): string {
  return `/${page}/${VIEW_SETTING_SECTION}/${encodeURIComponent(viewId)}`;
}

/** The tab that the query of such an address names. Null for none, or for several. */
export function viewSettingTab(search: string): string | null {
  const [tab, ...others] = new URLSearchParams(search).getAll('tab');
  return tab && others.length === 0 ? tab : null;
}
