import {
  mayChangeRowFollow,
  rowFollows,
  rowFollowedList,
  type RowFollowedList,
  type RowPermissionFields,
} from '@velmora/core/custom-data/share/row-follow';
import type { PermissionDraft } from '@velmora/core/permission/permission-draft';
import { useStore } from 'zustand';
import type { FollowStore } from '../../permission/follow-store';

export interface RowFollowState {
  follows: boolean;
  mayChange: boolean;
  /** The list that is shown instead of that in the draft. */
  followedList: RowFollowedList | null;
  setFollows(next: boolean): void;
}

/**
 * Whether a row uses the Grant List of its table or has its own. `tableName` is the name that the page shows for the
 * table.
 */
export function useRowFollow(
  store: FollowStore<RowPermissionFields>,
  draft: Pick<PermissionDraft, 'status' | 'mayManage'>,
  tableName: string | null,
): RowFollowState {
  const { chosen, fields, choose } = useStore(store);
  const follows = rowFollows(chosen, fields);
  const mayChange = mayChangeRowFollow(draft);
  return {
    follows,
    mayChange,
    followedList: rowFollowedList(fields, follows, tableName),
    setFollows: (next) => choose(next, mayChange),
  };
}
