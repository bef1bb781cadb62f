import { changedGrantees } from './grant-list';
import type { PermissionFields } from './permission-answer';
import { formPermissionChanged, type PermissionDraft } from './permission-draft';

export type FollowSaveBody = PermissionFields & { follows: boolean };

/** What saves the 權限 of a thing that may follow another's list. While it follows, it holds no list of its own. */
export function followSaveBody(saveFields: PermissionFields, follows: boolean): FollowSaveBody {
  const { grants: _grants, ...withoutList } = saveFields;
  return { ...(follows ? withoutList : saveFields), follows };
}

/** Leaves out what this form did not change, so that it cannot undo what another window saved meanwhile. */
export function changedFollowFields(
  { follows, grants, ...others }: FollowSaveBody,
  draft: Pick<PermissionDraft, 'grants' | 'savedGrants' | 'moves'>,
  saved: { follows: boolean } | null,
): PermissionFields & { follows?: boolean } {
  const turned = follows !== saved?.follows;
  const changed = changedGrantees(draft.grants, draft.savedGrants);
  const sendsList = grants !== undefined && (turned || draft.moves || changed.length > 0);
  return {
    ...others,
    ...(sendsList && { grants }),
    ...(sendsList && !turned && !draft.moves && { changed_grants: changed }),
    ...((turned || sendsList) && { follows }),
  };
}

export const followFormChanged = (
  draft: PermissionDraft,
  follow: { follows: boolean; mayChange: boolean },
  saved: { follows: boolean } | null,
): boolean =>
  formPermissionChanged(draft) || (follow.mayChange && saved !== null && follow.follows !== saved.follows);
