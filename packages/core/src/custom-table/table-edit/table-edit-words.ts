import { noneWords } from '../../async/read';

export const TABLE_EDIT_TITLE = '編輯資料表';
export const TABLE_EDIT_TABS_LABEL = '資料表設定分類';
export const TABLE_NAME_LABEL = '資料表名稱';
export const TABLE_NAME_PLACEHOLDER = '例如：會議';
export const TABLE_READ_FAILED = '讀不到這張資料表的設定，請重新開啟。';
export const TABLE_PERMISSION_EMPTY_NOTE = noneWords('還沒有加入任何對象。只有擁有者能打開這張資料表。');

export type TableEditPane = 'basic' | 'fields' | 'permission';

export const TABLE_EDIT_FIRST_PANE: TableEditPane = 'basic';

const TABLE_EDIT_PANE_TABS: readonly { value: TableEditPane; label: string }[] = [
  { value: 'basic', label: '基本設定' },
  { value: 'fields', label: '資料表欄位' },
  { value: 'permission', label: '權限' },
];

/** The tab 權限 is only shown if the site has sent the address of the table's permissions. */
export const tableEditPanesOf = (permissions: string | null) =>
  TABLE_EDIT_PANE_TABS.filter(({ value }) => value !== 'permission' || permissions !== null);
