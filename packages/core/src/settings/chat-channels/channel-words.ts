/*
 * Holds the Chinese texts for connecting and editing a chat channel: labels, hints, failure lines
 * and permission texts. Most are constants; two small functions build the texts that depend on a
 * stored secret or a channel name. Nothing here reads or changes state.
 */
import { noneWords } from '../../async/read';

export const CONNECT_CHANNEL_LABEL = '＋ 連結頻道';
export const NEW_CHANNEL_TITLE = '連結聊天頻道';
export const EDIT_CHANNEL_TITLE = '編輯聊天頻道';
export const CHANNEL_PLACES_NOT_READ = '讀不到可以連結的地方，請重新整理。';
export const CHANNEL_NOT_READ = '讀不到這個頻道';

export const CHANNEL_PLACE_LABEL = '地方';
export const PRIVATE_CHANNEL_PLACE = '私人';
export const CHANNEL_TYPE_LABEL = '頻道類型';
/**
 * Tells the person that the type is fixed once the channel exists, so an edit form that shows this
 * note must not offer to change it.
 */
export const CHANNEL_TYPE_FIXED_NOTE = '（建立後不能改；要換平台請新增一個頻道）';
export const CHANNEL_NAME_LABEL = '顯示名稱';
export const CHANNEL_NAME_NOTE = '會顯示在訊息頁客戶名稱旁邊，讓客服知道訊息來自哪個帳號。';

export const CHANNEL_WEBHOOK_LABEL = 'Webhook 網址';
export const CHANNEL_WEBHOOK_NOTE =
  '貼到平台後台。網址必須是公開的 https 網域，平台才連得到（localhost、內網 IP 不行）。';
export const COPY_LABEL = '複製';
export const COPIED_LABEL = '已複製';

export const LINE_TOKEN_LABEL = 'Channel access token';
export const LINE_TOKEN_NOTE = 'Line Developers console → Messaging API 分頁發行的長效 token。';
export const LINE_SECRET_LABEL = 'Channel secret';
export const LINE_SECRET_NOTE = 'Line Developers console → Basic settings 分頁。驗簽用。';

export const META_PAGE_ID_LABEL = '粉專 ID';
export const META_INSTAGRAM_ID_LABEL = 'Instagram 帳號 ID';
export const META_INSTAGRAM_ID_NOTE = '有連結 IG 專業帳號時才填。';
export const META_TOKEN_LABEL = 'Page access token';
export const META_APP_SECRET_LABEL = 'App secret';
export const META_VERIFY_TOKEN_LABEL = 'Verify token';
export const META_VERIFY_TOKEN_NOTE = '自己取一組字串，跟 Meta 後台 webhook 設定填的一樣即可。';

export const CHANNEL_ROLES_LABEL = '通知對象（角色）';
export const CHANNEL_ROLES_SPOKEN = '通知對象';
export const CHANNEL_ROLES_NOTE =
  '有新訊息時，推播只送給選中的角色；不選 = 通知所有人。只影響推播，不影響誰能看到對話。';
export const CHANNEL_ACTIVE_LABEL = '啟用';
export const CHANNEL_CANCEL = '取消';

/**
 * A stored secret is announced, not shown. The wording promises that an empty field keeps the old
 * value, so a save must not treat empty as "delete the secret". Without a stored secret there is
 * no placeholder.
 */
export const channelSecretPlaceholder = (isStored: boolean) => (isStored ? '已設定，留空表示不變' : '');

export const channelPermissionTitle = (name: string) => `權限：${name}`;
/**
 * Wrapped by noneWords, unlike the plain strings around it, because it describes an empty list.
 */
export const CHANNEL_GRANT_LIST_EMPTY = noneWords('還沒有工作流可以讀取或回覆這個頻道的客戶對話。');
export const CHANNEL_PLACE_NOTE =
  '只能加入工作流。「回覆」會把訊息送到客戶的 LINE、Facebook 或 Instagram，送出後無法收回。';
