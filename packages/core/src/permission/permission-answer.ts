import * as v from 'valibot';
import { idAsText, orAbsent } from '../http/endpoint';

/** The value of the place 私人. Every other place's value is a project's id. */
export const PRIVATE_PLACE = 'private';

export const personShape = v.object({ id: idAsText, name: v.string() });
export type NamedPerson = v.InferOutput<typeof personShape>;

export const grantShape = v.object({
  kind: v.string(),
  id: idAsText,
  name: v.string(),
  words: v.array(v.string()),
  /** On a person's row: the person is a member of the thing's project. */
  member: orAbsent(v.boolean()),
  /** On a person's row of a table's view: the person holds no word on the table, and so sees nothing of the view. */
  without_table: orAbsent(v.boolean()),
});
/** One row of a Grant List. */
export type Grant = v.InferOutput<typeof grantShape>;

/** Ids are unique only within a kind: a person and a group may share one. */
export type Grantee = Pick<Grant, 'kind' | 'id'>;
export type NamedGrantee = Pick<Grant, 'kind' | 'id' | 'name'>;

export const granteeKindShape = v.object({
  value: v.string(),
  label: v.string(),
  /** The kind whose choice lists this one, as 專案成員 lists 所有專案成員. */
  under: orAbsent(v.string()),
  /** Whom a row of this kind reaches depends on who owns the thing. */
  follows_owner: orAbsent(v.boolean()),
});
export type GranteeKind = v.InferOutput<typeof granteeKindShape>;

export const grantWordShape = v.object({
  value: v.string(),
  label: v.string(),
  includes: orAbsent(v.array(v.string())),
});
export type GrantWord = v.InferOutput<typeof grantWordShape>;

export const candidateShape = v.object({
  kind: v.string(),
  id: idAsText,
  name: v.string(),
  email: orAbsent(v.string()),
});
export type GranteeCandidate = v.InferOutput<typeof candidateShape>;

const placeShape = v.object({
  value: idAsText,
  label: v.string(),
  private: orAbsent(v.boolean()),
  /** The address of the grantees that may be added in this place. */
  candidates: v.string(),
  /** The list that the thing takes when it is put here. */
  grants: v.nullish(v.array(grantShape)),
});
export type Place = v.InferOutput<typeof placeShape>;

/**
 * Keys that a kind of thing adds, such as a page's `follows`, are kept. A wrong row fails the whole read: a save
 * sends the whole list, so a row that was left out would lose its grant.
 */
export const permissionAnswerShape = v.looseObject({
  owner: v.nullable(personShape),
  place: v.nullable(placeShape),
  places: v.array(placeShape),
  grants: v.array(grantShape),
  may_manage: v.boolean(),
  may_change_owner: v.boolean(),
  may_change_place: v.boolean(),
  words: v.array(grantWordShape),
  kinds: v.array(granteeKindShape),
  /** The address of the current place's candidates. */
  candidates: v.string(),
  /** The address at which one person is found by email. */
  people: v.string(),
});
export type PermissionAnswer = v.InferOutput<typeof permissionAnswerShape>;

/** What a save carries of a thing's 權限. A form's own save takes these entries into its body. */
export const permissionFieldsShape = v.object({
  grants: v.optional(v.array(v.object({ kind: v.string(), id: v.string(), words: v.array(v.string()) }))),
  /**
   * The grantees whose row this save adds, removes or gives other words. The site keeps every other row as it holds it.
   * Absent, the whole list is written.
   */
  changed_grants: v.optional(v.array(v.object({ kind: v.string(), id: v.string() }))),
  owner_id: v.optional(v.string()),
  place: v.optional(v.string()),
});
export type PermissionFields = v.InferOutput<typeof permissionFieldsShape>;
export type SentGrant = NonNullable<PermissionFields['grants']>[number];
