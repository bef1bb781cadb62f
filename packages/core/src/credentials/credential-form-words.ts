/*
 * Holds the wording of the forms for credentials and Facebook pages. Most entries are fixed texts;
 * two are functions because their sentence depends on the credential. The refusal texts also serve
 * as the `why` that `payloadFor` returns, so the tests compare against these constants.
 */
import { AGENT_KIND, WORKFLOW_KIND } from '../permission/grantee-kinds';
import type { MoveSection } from '../permission/move-words';
import { noneWords } from '../async/read';

export const CREDENTIAL_NEW_TITLE = '新增憑證';
export const CREDENTIAL_EDIT_TITLE = '編輯憑證';

export const CREDENTIAL_TABS = [
  { value: 'basic', label: '基本' },
  { value: 'permission', label: '權限' },
] as const;
export const CREDENTIAL_TABS_LABEL = '憑證設定分類';

export const CREDENTIAL_MOVE_SECTIONS: readonly MoveSection[] = [
  { kind: WORKFLOW_KIND, heading: '這些工作流下次執行會失敗：' },
  { kind: AGENT_KIND, heading: '這些 AI Agent 會失去它：' },
];
export const CREDENTIAL_MOVE_NONE = noneWords('目前沒有工作流或 AI Agent 會受影響。');
export const CREDENTIAL_PLACE_NOTE = '換專案會清空權限清單。';
export const credentialEmptyNote = (isPrivate: boolean) =>
  noneWords(`還沒有加入任何對象。只有擁有者能使用這個${isPrivate ? '私人' : ''}憑證。`);

export const CREDENTIAL_NAME_LABEL = '名稱';
export const CREDENTIAL_NAME_PLACEHOLDER = '例如：出貨系統帳號';
export const CREDENTIAL_KIND_LABEL = '種類';
export const CREDENTIAL_KIND_ARIA = '憑證種類';
export const credentialKindNote = (label: string) => `種類：${label}（不能改）`;
export const CREDENTIAL_KINDS_LOADING = '讀取中…';
export const CREDENTIAL_KINDS_FAILED = '讀不到憑證的種類，請重新開啟。';
/**
 * Given as the reason when the chosen kind has no fields, which includes a kind that is not in the
 * offered list.
 */
export const CREDENTIAL_KIND_NOT_EDITABLE = '這個版本還不會編輯這種憑證。';
/**
 * Matches `payloadFor`: if all fields of a saved credential are blank, the request carries no
 * `data`.
 */
export const CREDENTIAL_KEPT_NOTE =
  '為了安全，存好的內容不會再拿出來。留白就保留原本的內容；要換就整組一起換。';
export const CREDENTIAL_ACCOUNT_NOTE =
  '這個帳號是連結進來的，它的權杖不能看，也不能自己填。要換權杖，請按「重新連結」，再授權一次。';
export const CREDENTIAL_RECONNECT_LABEL = '重新連結';

export const CREDENTIAL_NAME_MISSING = '請給這個憑證一個名稱。';
/**
 * Applies only to a new credential; a half-filled one gets the next text, whether new or saved.
 */
export const CREDENTIAL_DATA_MISSING = '請填這個憑證的內容。';
export const CREDENTIAL_DATA_HALF_FILLED = '憑證的內容要整組一起換，不能只填一半。要保留原本的，就整組留白。';

export const FACEBOOK_PAGE_FORM_TITLE = '編輯粉專';
export const FACEBOOK_PAGE_LABEL = '粉專';
export const BRAND_LABEL = '品牌貼文風格';
export const BRAND_PLACEHOLDER = 'my-brand';
export const BRAND_HELP =
  '這個粉專的品牌代碼。只能用小寫英文、數字和 -（例如 my-brand）。一個品牌只能給一個粉專用。';
