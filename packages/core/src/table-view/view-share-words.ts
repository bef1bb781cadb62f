import type { Grant, PermissionAnswer } from '../permission/permission-answer';
import { lacksTablePermission } from './table-permissions';
import type { ViewPublishImpact } from './view-endpoints';

// The texts of the tabs 權限 and 分享 in the settings of a view. `word` is the name of its kind, such as 看板.

export const viewTemplateSwitchNote = (word: string) =>
  `其他用戶可以用這個${word}的欄位和設定建立自己的${word}。資料不會分享出去。`;

export const VIEW_TEMPLATE_NEEDS_FIELD_EDIT = '你需要資料表的「編輯資料欄位」權限，才能分享範本。';

/** Shown to people who may not change the setting. */
export const viewPublicStateLine = (word: string, isPublic: boolean) =>
  isPublic ? `這個${word}已公開，任何人都能瀏覽。` : `這個${word}沒有公開。`;
export const viewPublicEffectLine = (word: string) =>
  `公開後，任何人不用登入就能瀏覽這個${word}，也會看到其他人在資料表裡的資料。`;
export const viewPublicLockedLine = (word: string) => `你需要資料表的「檢視資料」權限，才能公開這個${word}。`;

export const IMPACT_READ_FAILED = '讀不到會公開多少資料，所以沒有開啟。請再試一次。';

export const viewPublicTitle = (word: string) => `公開這個${word}？`;

/** The person's own rows are not counted, so the question is also asked if both numbers are 0. */
export const viewPublicMessage = (word: string, { people, inheriting_rows: rows }: ViewPublishImpact) =>
  `任何人不用登入就能看到這個${word}的資料：你自己的，還有其他 ${people} 個人的 ${rows} 筆。`;

const TABLE_RIGHTS_PLACE = '資料表的權限在「設定」的「資料表」裡。';

/** Above the view's Grant List, also for people who may not see the permissions of the table. */
export const viewNeedsTableNote = (word: string, tableName: string) =>
  `這裡的對象也要有資料表「${tableName}」的權限，才看得到這個${word}。${TABLE_RIGHTS_PLACE}`;

/** Shown after a save that has shared the view with people who cannot see it. */
export const sharedInVainLine = (names: readonly string[], tableName: string) =>
  `${names.join('、')}沒有資料表「${tableName}」的權限，所以什麼也看不到。${TABLE_RIGHTS_PLACE}`;

/** The note under a row of the view's Grant List. */
export const viewPermissionRowNote =
  (word: string, ofTable: PermissionAnswer | null | undefined) =>
  (grant: Grant): string | null =>
    ofTable && lacksTablePermission(ofTable, grant)
      ? `這個人沒有資料表的權限，所以看不到這個${word}。`
      : null;
