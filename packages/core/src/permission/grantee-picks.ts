import type { PickerOption } from '../form/picker-option';
import { ANY_USER, choiceOf, granteeKey, type GrantChoice } from './grantee-kinds';
import type { GranteeCandidate, GranteeKind, NamedPerson } from './permission-answer';
import { FIND_BY_EMAIL_PLACEHOLDER } from './permission-words';

/** What the 權限管理 input holds until 新增 is pressed. */
export interface GrantPick {
  /** The value of the picked choice. */
  kind: string | null;
  /** By `granteeKey`, since one choice lists several kinds whose ids may collide. */
  candidateKey: string | null;
  words: readonly string[];
}

export const pickIsComplete = ({ kind, candidateKey, words }: GrantPick): boolean =>
  kind !== null && candidateKey !== null && words.length > 0;

export const candidateOption = (candidate: GranteeCandidate): PickerOption => ({
  value: granteeKey(candidate),
  label: candidate.name,
  hint: candidate.email,
});

/** Where the owner field may look for a new owner. */
export const ownerModeOptions = (memberKind: GranteeKind | null, findsByEmail: boolean): GrantChoice[] => [
  ...(memberKind ? [choiceOf(memberKind)] : []),
  ...(findsByEmail ? [ANY_USER] : []),
];

/** The person's own pick holds for as long as it is offered. */
export const ownerMode = (options: readonly GrantChoice[], picked: string | null): string | null =>
  (options.find(({ value }) => value === picked) ?? options[0])?.value ?? null;

/** Typing counts as picking 所有用戶, so that members who arrive later do not take the search away. */
export const ownerModeAfterSearch = (mode: string | null, picked: string | null): string | null =>
  mode === ANY_USER.value ? mode : picked;

export const ownerOffered = <Person>(
  mode: string | null,
  members: readonly Person[],
  found: readonly Person[],
) => (mode === ANY_USER.value ? found : members);

/** The owner is always among the options, so that the box never goes blank. */
export const ownerOptions = (
  offered: readonly (NamedPerson & { email?: string })[],
  owner: NamedPerson | null,
): PickerOption[] => [
  ...(owner && !offered.some(({ id }) => id === owner.id) ? [{ value: owner.id, label: owner.name }] : []),
  ...offered.map(({ id, name, email }) => ({ value: id, label: name, hint: email })),
];

export type FinderStatus = 'idle' | 'partial' | 'searching' | 'none' | 'refused' | 'failed';

const FINDER_LINES = {
  idle: FIND_BY_EMAIL_PLACEHOLDER,
  partial: '請輸入完整的電子郵件。',
  searching: '搜尋中…',
  none: '沒有使用這個電子郵件的用戶。',
  failed: '搜尋失敗，請再試一次。',
};

/** The settings of a box of people. One that finds by email starts without options, and says how its search stands. */
export const personFinderBox = (findsByEmail: boolean, status: FinderStatus, refusal: string) => ({
  searchHints: true,
  fetchesOptions: findsByEmail,
  ...(findsByEmail && { emptyText: status === 'refused' ? refusal : FINDER_LINES[status] }),
});
