import type { PermissionFields } from './permission-answer';

export type FollowSaveBody = PermissionFields & { follows: boolean };

/** What saves the 權限 of a thing that may follow another's list. While it follows, it holds no list of its own. */
export function followSaveBody(saveFields: PermissionFields, follows: boolean): FollowSaveBody {
  const { grants: _grants, ...withoutList } = saveFields;
  return { ...(follows ? withoutList : saveFields), follows };
}
