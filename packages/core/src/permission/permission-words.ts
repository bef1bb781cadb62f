/**
 * Holds the Chinese texts that the permission form shows: headings, field labels, column names,
 * read failures and hints. Two of them are functions that put a name into the text.
 */
export const PERMISSION_TITLE = '權限';
export const PERMISSION_LOADING = '讀取中…';
export const PERMISSION_READ_FAILED = '讀不到權限清單，請重新開啟。';
export const CANDIDATES_READ_FAILED = '讀不到可以加入的對象，請重新開啟。';

export const OWNER_FIELD_LABEL = '擁有者';
export const PLACE_FIELD_LABEL = '專案';

export const GRANT_MANAGE_TITLE = '權限管理';
export const GRANT_LIST_COLUMNS = { grantee: '權限擁有者', kind: '權限擁有類型', word: '擁有權限' } as const;
export const GRANT_LIST_ADD = '新增';
/**
 * Inserts GRANT_LIST_ADD instead of repeating its text, so the question still names the button
 * correctly if that label changes.
 */
export const saveWithoutAddingQuestion = (name: string) =>
  `你選了「${name}」，但還沒有按「${GRANT_LIST_ADD}」，儲存後不會有權限。確定要儲存嗎？`;
export const GRANT_LIST_REMOVE = '移除';
export const removeGrantLabel = (name: string) => `${GRANT_LIST_REMOVE} ${name}`;
export const NO_PERMISSION_SELECTED = '選擇權限';

/** Marks a person who is not a member of the item's project. */
export const OTHER_USER = '其他用戶';

export const FIND_BY_NAME_PLACEHOLDER = '輸入名稱搜尋';
export const FIND_BY_EMAIL_PLACEHOLDER = '輸入完整的電子郵件';
export const OWNER_NEEDS_NO_GRANT = '這個人是擁有者，已經有全部的權限。';
