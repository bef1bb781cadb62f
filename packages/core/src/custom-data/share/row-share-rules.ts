import type { TableView } from '../../table-view/table-view';
import { VIEW_WORDS } from '../../table-view/view-words';
import type { RowPermissionFields } from './row-follow';

/** Null until they are read. */
type FollowRead = RowPermissionFields | null;

type BoxView = Pick<TableView, 'kind' | 'is_public'> | null;

/** Whether the row follows its table, as far as the 分享 tab knows. */
export const rowFollowsOnShare = (read: FollowRead, inherits: boolean): boolean => read?.follows ?? inherits;

/** `tableName` is the page's own name for the table. */
export const rowShareTableName = (tableName: string | null, read: FollowRead): string | null =>
  tableName ?? read?.followed_list?.title ?? null;

/** Stands under 公開分享 of a row that follows its table. Null for a row with a list of its own. */
export function rowPublicNote(follows: boolean, tableName: string | null, view: BoxView): string | null {
  if (!follows) return null;
  const table = tableName === null ? '資料表' : `資料表「${tableName}」`;
  return `這筆資料沿用${table}的權限，公開與否跟著${view ? VIEW_WORDS[view.kind] : '視圖'}的設定。`;
}

export const rowShownPublic = (follows: boolean, view: BoxView, isPublic: boolean): boolean =>
  follows ? (view?.is_public ?? false) : isPublic;

/** Only the owner of a row with a list of its own may, and only while no save is out. */
export const mayChangeRowPublic = (
  mayChangeFollow: boolean,
  savedFollows: boolean | null,
  isSaving: boolean,
): boolean => mayChangeFollow && savedFollows === false && !isSaving;
