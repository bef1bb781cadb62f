import * as v from 'valibot';
import { grantShape } from '../permission/permission-answer';

/** What a page adds to the permission response that all kinds of things share. */
export const pagePermissionFieldsShape = v.object({
  /** The page uses its parent's list and holds none of its own. */
  follows: v.optional(v.boolean(), false),
  /** The list that the page would follow. */
  parent_list: v.nullish(
    v.object({
      title: v.nullish(v.string(), ''),
      grants: v.array(grantShape),
      /** By a place's value, the list that the parent would hold once the tree is in that place. */
      moved: v.nullish(v.record(v.string(), v.array(grantShape)), {}),
    }),
    null,
  ),
  /** By a place's value, the rows that a move to that place takes off the tree's other lists. */
  other_lists_lose: v.nullish(v.record(v.string(), v.array(grantShape)), {}),
});
export type PagePermissionFields = v.InferOutput<typeof pagePermissionFieldsShape>;
