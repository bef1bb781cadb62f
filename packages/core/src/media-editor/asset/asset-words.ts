import { noneWords } from '../../async/read';

export const ASSETS_LOADING = '載入中...';
export const ASSETS_FAILED = '資源讀不到，請再試一次。';
export const UPLOAD_ASSET_LABEL = '上傳資源';
export const UPLOAD_FAILED_LABEL = '上傳失敗';

export const NO_ASSETS = noneWords('目前沒有保存的資源');
export const NO_ASSETS_HINT = '在智能工作台生成圖片後，點擊「永久保存」按鈕可保存為資源';
export const EMPTY_FAVORITE = noneWords('此蒐藏庫沒有資源');
export const EMPTY_FAVORITE_HINT = '選擇其他蒐藏庫或將資源加入此蒐藏庫';

export const ASSET_FILTER_LABEL = '篩選';
export const FAVORITE_FILTER_GROUP = '蒐藏庫';

export const TEMPORARY_BADGE = '暫存';
export const VIDEO_BADGE = '影片';
export const FILE_BADGE = '檔案';

export const MODE_LABEL = '模式';
export const NORMAL_MODE_LABEL = '一般';
export const MANAGE_MODE_LABEL = '管理';

export const SELECT_ALL_LABEL = '選擇全部';
export const CLEAR_SELECTION_LABEL = '取消選取';
export const BATCH_CATEGORY_LABEL = '分類';
export const BATCH_DOWNLOAD_LABEL = '下載';
export const BATCH_DELETE_LABEL = '刪除';
/** `notListed` is the number of picked assets that the current filter hides. */
export const notListedLabel = (notListed: number) => `其中 ${notListed} 個不在目前的篩選中`;
export const batchDeleteQuestion = (notListed: number) =>
  notListed > 0 ? `確定刪除？${notListedLabel(notListed)}，也會一起刪除。` : '確定刪除？';
export const BATCH_DELETE_CONFIRM = '確定';
export const BATCH_DELETE_CANCEL = '取消';

export const assetTotalLabel = (count: number) => `${count} 個資源`;
export const selectedCountLabel = (count: number) => `已選取 ${count} 個資源`;

/** While the toolbar fades out, it still shows its last count. */
export const shownSelectionCount = (previous: number, count: number) => (count > 0 ? count : previous);

/** The file type on a card: the last extension of its name in capitals. */
export function fileTypeLabel(name: string | null | undefined): string {
  return /\.([a-z\d]{1,8})$/i.exec(name ?? '')?.[1]?.toUpperCase() ?? FILE_BADGE;
}
