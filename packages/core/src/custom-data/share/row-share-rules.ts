import type { TableView } from '../../table-view/table-view';
import { VIEW_WORDS } from '../../table-view/view-kind-words';
import type { RowPermissionFields } from './row-follow';

/** Null until they are read. */
type FollowRead = RowPermissionFields | null;

type BoxView = Pick<TableView, 'kind' | 'is_public'> | null;

/**
 * Whether the row uses the Grant List of its table. `inherits` comes with the row, and counts until the permissions are
 * read.
 */
export const rowFollowsOnShare = (read: FollowRead, inherits: boolean): boolean => read?.follows ?? inherits;

/** The name of the row's table. `tableName` is null if the page does not know it. */
export const rowShareTableName = (tableName: string | null, read: FollowRead): string | null =>
  tableName ?? read?.followed_list?.title ?? null;

/** The note under 公開分享 for a row that uses the Grant List of its table. Null for a row with its own. */
export function rowPublicNote(follows: boolean, tableName: string | null, view: BoxView): string | null {
  if (!follows) return null;
  const table = tableName === null ? '資料表' : `資料表「${tableName}」`;
  return `這筆資料沿用${table}的權限，公開與否跟著${view ? VIEW_WORDS[view.kind] : '視圖'}的設定。`;
}

export const rowShownPublic = (follows: boolean, view: BoxView, isPublic: boolean): boolean =>
  follows ? (view?.is_public ?? false) : isPublic;

/**
 * Whether the person may switch 公開分享. They must be allowed to change the permissions of the row, it must have its own
 * Grant List, and no save may be running.
 */
export const mayChangeRowPublic = (
  mayChangeFollow: boolean,
  savedFollows: boolean | null,
  isSaving: boolean,
): boolean => mayChangeFollow && savedFollows === false && !isSaving;
