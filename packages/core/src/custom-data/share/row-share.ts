import type { ViewRef } from '../../table-view/view-ref';
import { noneWords } from '../../async/read';

export const ROW_SHARE_WORDS = { title: '分享與權限', share: '分享', permission: '權限' } as const;

export const ROW_PERMISSION_WORDS = {
  empty: noneWords('還沒有加入任何對象。只有擁有者能打開這筆資料。'),
  ownList: '獨立設置資料權限',
  ownListNote: '除非開啟此選項，否則本資料將繼承資料表權限設置',
} as const;

/** The address of a row's Share Page without its last part. */
export const rowSharePrefix = ({ kind, id }: ViewRef): string =>
  `/${kind}-share/${encodeURIComponent(id)}/data/`;

/** `key` is the Custom Link of the row, or its id. With an `origin`, this is the complete link that people copy. */
export const rowShareAddress = (view: ViewRef, key: string, origin = ''): string =>
  origin + rowSharePrefix(view) + encodeURIComponent(key);
