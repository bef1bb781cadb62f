import { isSameGrantee, MEMBER_KIND, namesGrantee } from './grantee-kinds';
import type { Grant, Grantee, SentGrant } from './permission-answer';

type List = readonly Grant[];

/** If the person or group is already listed, the permissions of that row are replaced. */
export const withGrant = (list: List, grant: Grant): Grant[] =>
  namesGrantee(list, grant) ? withPermissions(list, grant, grant.words) : [...list, grant];

export const withPermissions = (list: List, grantee: Grantee, permissions: readonly string[]): Grant[] =>
  list.map((row) => (isSameGrantee(row, grantee) ? { ...row, words: [...permissions] } : row));

export const withoutGrant = (list: List, grantee: Grantee): Grant[] =>
  list.filter((row) => !isSameGrantee(row, grantee));

export const withoutPerson = (list: List, personId: string): Grant[] =>
  withoutGrant(list, { kind: MEMBER_KIND, id: personId });

/** The order of the rows and of their permissions is ignored, because nobody can choose it. */
export const sameGrantList = (one: List, other: List): boolean =>
  one.length === other.length &&
  one.every((row) =>
    other.some((twin) => isSameGrantee(row, twin) && samePermissions(row.words, twin.words)),
  );

export const sentGrantList = (list: List): SentGrant[] =>
  list.map(({ kind, id, words }) => ({ kind, id, words: [...words] }));

/**
 * If a group is no longer available in this place, its row can only be removed. People can always get more permissions.
 */
export const mayChangePermissions = (candidates: readonly Grantee[], grant: Grantee): boolean =>
  grant.kind === MEMBER_KIND || namesGrantee(candidates, grant);

const samePermissions = (one: string[], other: string[]) =>
  one.every((each) => other.includes(each)) && other.every((each) => one.includes(each));
