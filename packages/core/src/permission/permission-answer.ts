import * as v from 'valibot';
import { type Fresh, idAsText, lenientOptional } from '../http/endpoint';

/** The value of the place 私人. The value of any other place is the id of a project. */
export const PRIVATE_PLACE = 'private';

export const personShape = v.object({ id: idAsText, name: v.string() });
export type NamedPerson = v.InferOutput<typeof personShape>;

export const grantShape = v.object({
  kind: v.string(),
  id: idAsText,
  name: v.string(),
  /** The permissions, as the `value` of their options. */
  words: v.array(v.string()),
  /** For a person, whether they are a member of the item's project. */
  member: lenientOptional(v.boolean()),
});
/** One row of a Grant List. */
export type Grant = v.InferOutput<typeof grantShape>;

/** Identifies a person or a group. The id alone is not enough, because it is only unique within a type. */
export type Grantee = Pick<Grant, 'kind' | 'id'>;
export type NamedGrantee = Pick<Grant, 'kind' | 'id' | 'name'>;

export const granteeKindShape = v.object({
  value: v.string(),
  label: v.string(),
  /** The type under which this one is listed. For example, 所有專案成員 is listed under 專案成員. */
  under: lenientOptional(v.string()),
  /** Whether the members of this group depend on the owner of the item. */
  follows_owner: lenientOptional(v.boolean()),
});
export type GranteeKind = v.InferOutput<typeof granteeKindShape>;

/** A permission that can be given in a Grant List, such as 編輯. */
export const permissionOptionShape = v.object({
  value: v.string(),
  label: v.string(),
  /** The smaller permissions that this one contains. */
  includes: lenientOptional(v.array(v.string())),
});
export type PermissionOption = v.InferOutput<typeof permissionOptionShape>;

export const candidateShape = v.object({
  kind: v.string(),
  id: idAsText,
  name: v.string(),
  email: lenientOptional(v.string()),
});
export type GranteeCandidate = v.InferOutput<typeof candidateShape>;

const placeShape = v.object({
  value: idAsText,
  label: v.string(),
  private: lenientOptional(v.boolean()),
  /** The address of the people and groups that can be added in this place. */
  candidates: v.string(),
  /** The Grant List that the item gets when it is moved to this place. */
  grants: v.nullish(v.array(grantShape)),
});
export type Place = v.InferOutput<typeof placeShape>;

/**
 * Keeps additional fields of some items, such as the `follows` of a page. A broken row makes the whole read fail: a
 * save sends the whole list, so somebody who was left out would lose access.
 */
export const permissionAnswerShape = v.looseObject({
  owner: v.nullable(personShape),
  place: v.nullable(placeShape),
  places: v.array(placeShape),
  grants: v.array(grantShape),
  may_manage: v.boolean(),
  may_change_owner: v.boolean(),
  may_change_place: v.boolean(),
  words: v.array(permissionOptionShape),
  kinds: v.array(granteeKindShape),
  /** The address of the people and groups that can be added in the current place. */
  candidates: v.string(),
  /** The address for finding a person by email address. */
  people: v.string(),
});
export type PermissionAnswer = v.InferOutput<typeof permissionAnswerShape>;

/** The fields for saving permissions. They can also be part of the request that saves a whole form. */
export const permissionFieldsShape = v.object({
  grants: v.optional(v.array(v.object({ kind: v.string(), id: v.string(), words: v.array(v.string()) }))),
  owner_id: v.optional(v.string()),
  place: v.optional(v.string()),
});
export type SentPermissionFields = v.InferOutput<typeof permissionFieldsShape>;
export type SentGrant = NonNullable<SentPermissionFields['grants']>[number];

/** For a saved item, the Grant List is made from the newest one when the request is sent. */
export type PermissionFields = Omit<SentPermissionFields, 'grants'> & {
  grants?: Fresh<SentGrant[]> | undefined;
};
export type WithPermissionFields<Body> = Omit<Body, keyof PermissionFields> & PermissionFields;
