import { withoutPerson } from '../permission/grant-list';
import { moveQuestion, type MoveQuestion } from '../permission/move-question';
import type { Grant } from '../permission/permission-answer';
import { maySaveDraft, type PermissionDraft } from '../permission/permission-draft';
import type { PagePermissionFields } from './page-permission-fields';

/** The list that a page follows, under the title of the page that holds it. */
export interface PageHeldList {
  title: string;
  grants: readonly Grant[];
}

type Fields = PagePermissionFields | null;

/** `chosen` is null until the reader turns the switch. */
export const pageFollows = (hasParent: boolean, chosen: boolean | null, fields: Fields) =>
  hasParent && (chosen ?? fields?.follows ?? false);

export const mayChangePageFollow = (hasParent: boolean, draft: PermissionDraft) =>
  hasParent && maySaveDraft(draft);

export function pageHeldList(draft: PermissionDraft, fields: Fields, follows: boolean): PageHeldList | null {
  if (!follows || !fields?.parent_list) return null;
  const { title, grants, moved } = fields.parent_list;
  if (!draft.moves) return { title, grants };
  // If the saved page follows already, the draft holds the followed list, without the rows that the move takes off.
  if (fields.follows) return { title, grants: draft.grants };
  const there = (draft.place && moved[draft.place.value]) ?? [];
  return { title, grants: draft.owner ? withoutPerson(there, draft.owner.id) : there };
}

/** The rows that a move to the draft's place takes off the other lists of the page's tree. */
export const otherListsLose = ({ place }: Pick<PermissionDraft, 'place'>, fields: Fields): Grant[] =>
  (place && fields?.other_lists_lose[place.value]) ?? [];

export function pageSaveQuestion(
  draft: PermissionDraft,
  fields: Fields,
  follows: boolean,
): MoveQuestion | null {
  const grants = pageHeldList(draft, fields, follows)?.grants ?? draft.grants;
  return moveQuestion({ ...draft, grants }, otherListsLose(draft, fields));
}
