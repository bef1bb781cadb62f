import { noneWords } from '../async/read';

// The functions take as `word` the name of a kind of view, from `VIEW_WORDS`.

export const newViewLabel = (word: string) => `新增${word}`;
export const viewSettingsLabel = (word: string) => `${word}設定`;
/** The accessible name of the tabs in the settings of a view. `heading` is the title of the dialog. */
export const viewBoxRailLabel = (heading: string) => `${heading}的分頁`;

export const viewNameLabel = (word: string) => `${word}名稱`;
export const VIEW_NAME_HINT = '例如：會議';
export const viewSourceLine = (table: string) => `資料來源：${table}`;

export const viewDeleteLabel = (word: string) => `刪除${word}`;
export const viewDeleteQuestion = (word: string, name: string) => `確定刪除${word}「${name}」？`;
export const viewDeleteLine = (table: string) => `資料表「${table}」和它的資料不會刪除。`;
export const viewDeleteFailedLine = (word: string) => `無法刪除這個${word}，請再試一次。`;

export const viewPermissionEmptyNote = (word: string) =>
  noneWords(`還沒有加入任何對象。只有擁有者能打開這個${word}。`);
export const viewNotFoundLine = (word: string) => `找不到這個${word}，或你沒有權限打開它。`;
export const viewOrderNotSavedLine = (word: string) => `無法儲存${word}的順序，請再試一次。`;

/** Shown while the views are read from the copies on this device. */
export const OFFLINE_VIEW_WORDS = {
  lastRead: '上次更新：',
  firstBatchOnly: (word: string) => `這台裝置只保存了每個${word}最前面的資料。`,
  partlyKept: (word: string) => `有些${word}沒有保存在這台裝置上，需要連線才能查看。`,
  noneKept: (word: string) => `這台裝置沒有保存任何${word}，需要連線才能查看。`,
  monthNotKept: '這個月份沒有保存，需要連線才能查看。',
};

/** Shown beside the disabled save button if something is missing in another tab. */
export const unfilledTabLine = (tab: string): string => `「${tab}」還有沒填好的地方，填好才能儲存。`;
