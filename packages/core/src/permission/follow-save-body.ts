import type { PermissionFields } from './permission-answer';
import { formPermissionChanged, type PermissionDraft } from './permission-draft';

export type FollowSaveBody = PermissionFields & { follows: boolean };

/** The save request for an item that may use the Grant List of another one. If it does, it has no list of its own. */
export function followSaveBody(saveFields: PermissionFields, follows: boolean): FollowSaveBody {
  const { grants: _grants, ...withoutList } = saveFields;
  return { ...(follows ? withoutList : saveFields), follows };
}

export const followFormChanged = (
  draft: PermissionDraft,
  follow: { follows: boolean; mayChange: boolean },
  saved: { follows: boolean } | null,
): boolean =>
  formPermissionChanged(draft) || (follow.mayChange && saved !== null && follow.follows !== saved.follows);
