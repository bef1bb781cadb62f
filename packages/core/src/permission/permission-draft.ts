import { changedGrantees, sentGrantList, sameGrantList, withoutPerson } from './grant-list';
import type {
  Grant,
  GranteeCandidate,
  GranteeKind,
  PermissionOption,
  NamedPerson,
  PermissionFields,
  Place,
} from './permission-answer';

export type DraftStatus = 'loading' | 'ready' | 'failed';
export type CandidateStatus = 'idle' | DraftStatus;

/** The owner, the place and the Grant List of an item while they are being edited. */
export interface PermissionDraft {
  status: DraftStatus;
  owner: NamedPerson | null;
  mayChangeOwner: boolean;
  /** The grantee type 專案成員. Null if the place does not list its members. */
  memberKind: GranteeKind | null;
  /** The members of the project. */
  people: readonly GranteeCandidate[];
  place: Place | null;
  places: readonly Place[];
  mayChangePlace: boolean;
  /** Whether a save would move the item to another place. */
  moves: boolean;
  /** Whether a save would change the owner. */
  handsOver: boolean;
  grants: readonly Grant[];
  savedGrants: readonly Grant[];
  mayManage: boolean;
  /** The permissions that can be given, such as 編輯. */
  permissionOptions: readonly PermissionOption[];
  /** The types of grantees that the saved place has, and those of the chosen one. */
  kinds: readonly GranteeKind[];
  candidateStatus: CandidateStatus;
  candidateKinds: readonly GranteeKind[];
  /** Without the owner, who has all permissions anyway. */
  candidates: readonly GranteeCandidate[];
}

export const maySaveDraft = ({ status, mayManage }: Pick<PermissionDraft, 'status' | 'mayManage'>) =>
  status === 'ready' && mayManage;

/** The fields for a save. A new item always includes its place. */
export function saveFieldsOf(draft: PermissionDraft, isNew: boolean): PermissionFields {
  if (!maySaveDraft(draft)) return {};
  const { owner, place } = draft;
  return {
    grants: sentGrantList(draft.grants),
    ...(draft.handsOver && owner && { owner_id: owner.id }),
    ...((draft.moves || isNew) && place && { place: place.value }),
  };
}

/**
 * Only the fields that were changed in this form, because sending the whole list could undo changes of others. A new
 * owner is removed from the list by the site.
 */
export function changedPermissionFields(draft: PermissionDraft): PermissionFields {
  const { grants, ...others } = saveFieldsOf(draft, false);
  if (!grants || draft.moves) return { ...others, ...(grants && { grants }) };

  const before =
    draft.handsOver && draft.owner ? withoutPerson(draft.savedGrants, draft.owner.id) : draft.savedGrants;
  const changed = changedGrantees(draft.grants, before);
  return { ...others, ...(changed.length > 0 && { grants, changed_grants: changed }) };
}

export const formPermissionChanged = (draft: PermissionDraft): boolean =>
  maySaveDraft(draft) && (draft.moves || draft.handsOver || !sameGrantList(draft.grants, draft.savedGrants));

/** Whether reading the permissions failed and can be repeated without losing an edit. */
export const failedWithNothingToLose = (
  { status, candidateStatus }: Pick<PermissionDraft, 'status' | 'candidateStatus'>,
  changed: boolean,
): boolean => status === 'failed' || (candidateStatus === 'failed' && !changed);
