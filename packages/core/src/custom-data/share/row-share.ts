import type { ViewRef } from '../../table-view/view-ref';
import { noneWords } from '../../async/read';

export const ROW_SHARE_WORDS = { title: '分享與權限', share: '分享', permission: '權限' } as const;

export const ROW_PERMISSION_WORDS = {
  empty: noneWords('還沒有加入任何對象。只有擁有者能打開這筆資料。'),
  ownList: '獨立設置資料權限',
  ownListNote: '除非開啟此選項，否則本資料將繼承資料表權限設置',
} as const;

/** The address of a row's Share Page up to the row's key. */
export const rowSharePrefix = ({ kind, id }: ViewRef): string =>
  `/${kind}-share/${encodeURIComponent(id)}/data/`;

/** `key` is the row's Custom Link, or else its id. With the page's origin it is the link that a person copies. */
export const rowShareAddress = (view: ViewRef, key: string, origin = ''): string =>
  origin + rowSharePrefix(view) + encodeURIComponent(key);
