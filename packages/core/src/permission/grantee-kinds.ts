import type { Grant, Grantee, GranteeKind } from './permission-answer';
import { OTHER_USER } from './permission-words';

// The site may have other types. The program can only list them.
export const MEMBER_KIND = 'user';
export const ROLE_KIND = 'role';
export const AGENT_KIND = 'agent';
export const WORKFLOW_KIND = 'workflow';
export const KINDS_BEFORE_ANY_USER: readonly string[] = [MEMBER_KIND, ROLE_KIND];

export interface GrantChoice {
  value: string;
  label: string;
}

/**
 * Any registered user, who is found by their complete email address. The value differs from those of all real types.
 */
export const ANY_USER: GrantChoice = { value: '|any-user', label: '所有用戶' };

export const granteeKey = ({ kind, id }: Grantee) => `${kind}|${id}`;

export const isSameGrantee = (one: Grantee, other: Grantee) => one.kind === other.kind && one.id === other.id;

export const namesGrantee = (list: readonly Grantee[], grantee: Grantee) =>
  list.some((each) => isSameGrantee(each, grantee));

/** The options of the dropdown in 權限管理. A type that is listed under another one has no option of its own. */
export function grantChoices(kinds: readonly GranteeKind[], findsByEmail: boolean): GrantChoice[] {
  const unfolded = kinds.filter(
    (kind) => !kinds.some((other) => other !== kind && other.value === kind.under),
  );
  if (!findsByEmail) return unfolded.map(choiceOf);
  return [
    ...unfolded.filter(namesPeople).map(choiceOf),
    ANY_USER,
    ...unfolded.filter((kind) => !namesPeople(kind)).map(choiceOf),
  ];
}

/** The types that belong to an option: its own, and those that are listed under it. */
export const kindsOfChoice = (choice: string, kinds: readonly GranteeKind[]): string[] => [
  choice,
  ...kinds.filter(({ under }) => under === choice).map(({ value }) => value),
];

/** The site only names the types for people who may change the list. The others see no name for a type of its own. */
const USUAL_LABELS: Readonly<Record<string, string>> = {
  [MEMBER_KIND]: '專案成員',
  [ROLE_KIND]: '專案角色',
};

export const kindLabelOf = (kinds: readonly GranteeKind[], { kind, member }: Grant) =>
  kind === MEMBER_KIND && member !== true
    ? OTHER_USER
    : (kinds.find(({ value }) => value === kind)?.label ?? USUAL_LABELS[kind] ?? '');

export const choiceOf = ({ value, label }: GranteeKind): GrantChoice => ({ value, label });

/** Whether the type is 專案成員, 專案角色 or one that is listed under them. */
export const namesPeople = ({ value, under }: GranteeKind) =>
  KINDS_BEFORE_ANY_USER.some((kind) => kind === value || kind === under);
