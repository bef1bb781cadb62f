import type { Grant, Grantee, GranteeKind } from './permission-answer';
import { OTHER_USER } from './permission-words';

// The site may name other kinds. Of those the program only knows under which kind they are listed.
export const MEMBER_KIND = 'user';
export const ROLE_KIND = 'role';
export const AGENT_KIND = 'agent';
export const WORKFLOW_KIND = 'workflow';
export const KINDS_BEFORE_ANY_USER: readonly string[] = [MEMBER_KIND, ROLE_KIND];

export interface GrantChoice {
  value: string;
  label: string;
}

/** Anybody registered, found by their whole email. The bar keeps the value apart from every real kind. */
export const ANY_USER: GrantChoice = { value: '|any-user', label: '所有用戶' };

export const granteeKey = ({ kind, id }: Grantee) => `${kind}|${id}`;

export const isSameGrantee = (one: Grantee, other: Grantee) => one.kind === other.kind && one.id === other.id;

export const namesGrantee = (list: readonly Grantee[], grantee: Grantee) =>
  list.some((each) => isSameGrantee(each, grantee));

/** The choices of the 權限管理 dropdown. A folded kind is none: the choice that it is folded under lists it. */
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

/** The kinds that a choice lists: its own, and those folded under it. */
export const kindsOfChoice = (choice: string, kinds: readonly GranteeKind[]): string[] => [
  choice,
  ...kinds.filter(({ under }) => under === choice).map(({ value }) => value),
];

export const labelOf = (kinds: readonly GranteeKind[], kind: string) =>
  kinds.find(({ value }) => value === kind)?.label ?? kind;

export const kindLabelOf = (kinds: readonly GranteeKind[], { kind, member }: Grant) =>
  kind === MEMBER_KIND && member !== true ? OTHER_USER : labelOf(kinds, kind);

export const choiceOf = ({ value, label }: GranteeKind): GrantChoice => ({ value, label });

/** 專案成員, 專案角色, and what is folded under them. */
export const namesPeople = ({ value, under }: GranteeKind) =>
  KINDS_BEFORE_ANY_USER.some((kind) => kind === value || kind === under);
