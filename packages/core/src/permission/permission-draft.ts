import { mergedList } from '../form/merged-list';
import { sentGrantList, sameGrantList, withoutPerson } from './grant-list';
import { granteeKey } from './grantee-kinds';
import type {
  Grant,
  GranteeCandidate,
  GranteeKind,
  PermissionOption,
  NamedPerson,
  PermissionFields,
  Place,
  SentPermissionFields,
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

/** The fields for a save, with the Grant List as it is shown. A new item always includes its place. */
export function saveFieldsOf(draft: PermissionDraft, isNew: boolean): SentPermissionFields {
  if (!maySaveDraft(draft)) return {};
  const { owner, place } = draft;
  return {
    grants: sentGrantList(draft.grants),
    ...(draft.handsOver && owner && { owner_id: owner.id }),
    ...((draft.moves || isNew) && place && { place: place.value }),
  };
}

/**
 * The fields for the save of an existing item, with the newest Grant List, in which only the edits from this form differ.
 * If the item is moved, the list is that of the new place.
 */
export function fieldsOverNewest(
  draft: PermissionDraft,
  readGrants: () => Promise<readonly Grant[]>,
): PermissionFields {
  const fields = saveFieldsOf(draft, false);
  if (!fields.grants || draft.moves) return fields;
  const { savedGrants: before, grants: changed } = draft;
  const grants = async () =>
    sentGrantList(mergedList({ before, changed, newest: await readGrants() }, granteeKey));
  return { ...fields, grants };
}

/**
 * Like `fieldsOverNewest`, but without the Grant List if it was not edited in this form. The site itself removes a new
 * owner from the list, so that does not count as an edit.
 */
export function changedPermissionFields(
  draft: PermissionDraft & { fieldsOverNewest(): PermissionFields },
): PermissionFields {
  const { grants, ...others } = draft.fieldsOverNewest();
  const { savedGrants, handsOver, owner } = draft;
  const before = handsOver && owner ? withoutPerson(savedGrants, owner.id) : savedGrants;
  const isSent = draft.moves || !sameGrantList(draft.grants, before);
  return { ...others, ...(grants && isSent && { grants }) };
}

export const formPermissionChanged = (draft: PermissionDraft): boolean =>
  maySaveDraft(draft) && (draft.moves || draft.handsOver || !sameGrantList(draft.grants, draft.savedGrants));

/** Whether reading the permissions failed and can be repeated without losing an edit. */
export const failedWithNothingToLose = (
  { status, candidateStatus }: Pick<PermissionDraft, 'status' | 'candidateStatus'>,
  changed: boolean,
): boolean => status === 'failed' || (candidateStatus === 'failed' && !changed);
