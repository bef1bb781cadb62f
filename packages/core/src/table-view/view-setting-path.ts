/** The part of the path that opens the settings of a view. */
export const VIEW_SETTING_SECTION = 'setting';

// The values of `tab` in the address of the settings.
export const BASIC_TAB = 'basic';
export const FIELDS_TAB = 'fields';
export const LAYOUT_TAB = 'layout';
export const FIELD_PERMISSION_TAB = 'field-permission';
export const PERMISSION_TAB = 'permission';
export const SHARE_TAB = 'share';
/** The tab for importing and exporting rows. */
export const TRANSFER_TAB = 'transfer';

/** The address of a view's settings. The query parameter `tab` selects the tab. */
export function viewSettingPath(page: string, viewId: string): string {
  return `/${page}/${VIEW_SETTING_SECTION}/${encodeURIComponent(viewId)}`;
}

/** The tab in the query of such an address. Null if there is none or more than one. */
export function viewSettingTab(search: string): string | null {
  const [tab, ...others] = new URLSearchParams(search).getAll('tab');
  return tab && others.length === 0 ? tab : null;
}
