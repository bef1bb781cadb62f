import type { PickerOption } from '../form/picker-option';
import { ANY_USER, choiceOf, granteeKey, type GrantChoice } from './grantee-kinds';
import type { GranteeCandidate, GranteeKind, NamedPerson } from './permission-answer';
import { FIND_BY_EMAIL_PLACEHOLDER } from './permission-words';

/** The values in the form 權限管理 before 新增 is clicked. */
export interface GrantPick {
  /** The value of the chosen option. */
  kind: string | null;
  /** A `granteeKey`, because an option may list several types with equal ids. */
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

/** The groups of people in which a new owner can be searched. */
export const ownerModeOptions = (memberKind: GranteeKind | null, findsByEmail: boolean): GrantChoice[] => [
  ...(memberKind ? [choiceOf(memberKind)] : []),
  ...(findsByEmail ? [ANY_USER] : []),
];

/** The person's own choice, as long as it is offered. */
export const ownerMode = (options: readonly GrantChoice[], picked: string | null): string | null =>
  (options.find(({ value }) => value === picked) ?? options[0])?.value ?? null;

/** Once the person types a search for 所有用戶, this choice is kept, even if the list of members is loaded later. */
export const ownerModeAfterSearch = (mode: string | null, picked: string | null): string | null =>
  mode === ANY_USER.value ? mode : picked;

export const ownerOffered = <Person>(
  mode: string | null,
  members: readonly Person[],
  found: readonly Person[],
) => (mode === ANY_USER.value ? found : members);

/** Always includes the current owner, so that the select is never empty. */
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

/**
 * The props of a select for people. If people are found by email address, it has no options at first, and shows the
 * state of the search.
 */
export const personFinderBox = (findsByEmail: boolean, status: FinderStatus, refusal: string) => ({
  searchHints: true,
  fetchesOptions: findsByEmail,
  ...(findsByEmail && { emptyText: status === 'refused' ? refusal : FINDER_LINES[status] }),
});
