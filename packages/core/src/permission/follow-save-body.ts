import type { PermissionFields, SentPermissionFields } from './permission-answer';
import { changedPermissionFields, formPermissionChanged, type PermissionDraft } from './permission-draft';

export type FollowSaveBody = PermissionFields & { follows: boolean };

/** The save request for an item that may use the Grant List of another one. If it does, it has no list of its own. */
export function followSaveBody(saveFields: PermissionFields, follows: boolean): FollowSaveBody {
  const { grants: _grants, ...withoutList } = saveFields;
  return { ...(follows ? withoutList : saveFields), follows };
}

/**
 * If neither the switch nor the list was changed in this form, another window may have changed both since. So they are read
 * again just before the request is sent. `newestFollows` returns the state of the switch in the last response.
 */
export function followBodyOverNewest(
  draft: PermissionDraft & { saveFields(): SentPermissionFields; fieldsOverNewest(): PermissionFields },
  follow: { follows: boolean },
  saved: { follows: boolean } | null,
  newestFollows: () => boolean,
): FollowSaveBody | (() => Promise<FollowSaveBody>) {
  const { follows } = follow;
  if (follows !== saved?.follows) return followSaveBody(draft.saveFields(), follows);
  const fields = draft.fieldsOverNewest();
  const { grants } = fields;
  const isListEdited = !follows && changedPermissionFields(draft).grants !== undefined;
  if (draft.moves || isListEdited || typeof grants !== 'function') return followSaveBody(fields, follows);
  return async () => {
    const newest = await grants();
    return followSaveBody({ ...fields, grants: newest }, newestFollows());
  };
}

export const followFormChanged = (
  draft: PermissionDraft,
  follow: { follows: boolean; mayChange: boolean },
  saved: { follows: boolean } | null,
): boolean =>
  formPermissionChanged(draft) || (follow.mayChange && saved !== null && follow.follows !== saved.follows);
