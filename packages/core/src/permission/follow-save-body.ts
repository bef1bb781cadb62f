import { changedGrantees } from './grant-list';
import type { PermissionFields } from './permission-answer';
import { formPermissionChanged, type PermissionDraft } from './permission-draft';

export type FollowSaveBody = PermissionFields & { follows: boolean };

/** The save request for an item that may use the Grant List of another one. If it does, it has no list of its own. */
export function followSaveBody(saveFields: PermissionFields, follows: boolean): FollowSaveBody {
  const { grants: _grants, ...withoutList } = saveFields;
  return { ...(follows ? withoutList : saveFields), follows };
}

/** Leaves out what was not changed in this form, so that changes from other windows are not undone. */
export function changedFollowFields(
  { follows, grants, ...others }: FollowSaveBody,
  draft: Pick<PermissionDraft, 'grants' | 'savedGrants' | 'moves'>,
  saved: { follows: boolean } | null,
): PermissionFields & { follows?: boolean } {
  const isSwitched = follows !== saved?.follows;
  const changed = changedGrantees(draft.grants, draft.savedGrants);
  const sendsList = grants !== undefined && (isSwitched || draft.moves || changed.length > 0);
  return {
    ...others,
    ...(sendsList && { grants }),
    ...(sendsList && !isSwitched && !draft.moves && { changed_grants: changed }),
    ...((isSwitched || sendsList) && { follows }),
  };
}

export const followFormChanged = (
  draft: PermissionDraft,
  follow: { follows: boolean; mayChange: boolean },
  saved: { follows: boolean } | null,
): boolean =>
  formPermissionChanged(draft) || (follow.mayChange && saved !== null && follow.follows !== saved.follows);
