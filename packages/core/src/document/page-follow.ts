import { withoutPerson } from '../permission/grant-list';
import { moveQuestion, type MoveQuestion } from '../permission/move-question';
import type { Grant } from '../permission/permission-answer';
import { maySaveDraft, type PermissionDraft } from '../permission/permission-draft';
import type { PagePermissionFields } from './page-permission-fields';

/** The Grant List that a page takes over from a page above it, with the title of that page. */
export interface PageFollowedList {
  title: string;
  grants: readonly Grant[];
}

type Fields = PagePermissionFields | null;

/** Whether the page uses the Grant List of its parent. `chosen` is null until the person changes the switch. */
export const pageFollows = (hasParent: boolean, chosen: boolean | null, fields: Fields) =>
  hasParent && (chosen ?? fields?.follows ?? false);

export const mayChangePageFollow = (hasParent: boolean, draft: PermissionDraft) =>
  hasParent && maySaveDraft(draft);

export function pageFollowedList(
  draft: PermissionDraft,
  fields: Fields,
  follows: boolean,
): PageFollowedList | null {
  if (!follows || !fields?.parent_list) return null;
  const { title, grants, moved } = fields.parent_list;
  if (!draft.moves) return { title, grants };
  // If the saved page already uses its parent's list, the draft has that list, without the entries that a move would
  // remove.
  if (fields.follows) return { title, grants: draft.grants };
  const there = (draft.place && moved[draft.place.value]) ?? [];
  return { title, grants: draft.owner ? withoutPerson(there, draft.owner.id) : there };
}

/** The entries that the other Grant Lists of the page tree would lose if it moved to the place in the draft. */
export const otherListsLose = ({ place }: Pick<PermissionDraft, 'place'>, fields: Fields): Grant[] =>
  (place && fields?.other_lists_lose[place.value]) ?? [];

export function pageSaveQuestion(
  draft: PermissionDraft,
  fields: Fields,
  follows: boolean,
): MoveQuestion | null {
  const grants = pageFollowedList(draft, fields, follows)?.grants ?? draft.grants;
  return moveQuestion({ ...draft, grants }, otherListsLose(draft, fields));
}
