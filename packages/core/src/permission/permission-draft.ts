import { changedGrantees, grantWordSetFields, sameGrantList, withoutPerson } from './grant-list';
import type {
  Grant,
  GranteeCandidate,
  GranteeKind,
  GrantWord,
  NamedPerson,
  PermissionFields,
  Place,
} from './permission-answer';

export type DraftStatus = 'loading' | 'ready' | 'failed';
export type CandidateStatus = 'idle' | DraftStatus;

/** A thing's owner, place and Grant List as a form shows them while they are edited. */
export interface PermissionDraft {
  status: DraftStatus;
  owner: NamedPerson | null;
  mayChangeOwner: boolean;
  /** The 專案成員 kind, present when the place lists its members. */
  memberKind: GranteeKind | null;
  /** The members of the place's project. */
  people: readonly GranteeCandidate[];
  place: Place | null;
  places: readonly Place[];
  mayChangePlace: boolean;
  /** A save would put the thing in another place. */
  moves: boolean;
  /** A save would give the thing another owner. */
  handsOver: boolean;
  grants: readonly Grant[];
  savedGrants: readonly Grant[];
  mayManage: boolean;
  words: readonly GrantWord[];
  /** The kinds of the saved place and of the one shown. */
  kinds: readonly GranteeKind[];
  candidateStatus: CandidateStatus;
  candidateKinds: readonly GranteeKind[];
  /** Without the owner, who needs no grant. */
  candidates: readonly GranteeCandidate[];
}

export const maySaveDraft = ({ status, mayManage }: Pick<PermissionDraft, 'status' | 'mayManage'>) =>
  status === 'ready' && mayManage;

/** A new thing's save always names its place. */
export function saveFieldsOf(draft: PermissionDraft, isNew: boolean): PermissionFields {
  if (!maySaveDraft(draft)) return {};
  const { owner, place } = draft;
  return {
    ...grantWordSetFields(draft.grants),
    ...(draft.handsOver && owner && { owner_id: owner.id }),
    ...((draft.moves || isNew) && place && { place: place.value }),
  };
}

/**
 * What a saved thing's form sends: only what was changed in it. A list that was read some time ago would undo what
 * others have changed since. A new owner leaves the list without it being sent.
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

/** Whether a read failed, and reading again would lose no edit. */
export const failedWithNothingToLose = (
  { status, candidateStatus }: Pick<PermissionDraft, 'status' | 'candidateStatus'>,
  changed: boolean,
): boolean => status === 'failed' || (candidateStatus === 'failed' && !changed);
