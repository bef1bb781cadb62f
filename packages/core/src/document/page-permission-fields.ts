import * as v from 'valibot';
import { grantShape } from '../permission/permission-answer';

/** The fields that the response with the permissions of an item has only for a page. */
export const pagePermissionFieldsShape = v.object({
  /** Whether the page uses the Grant List of its parent instead of one of its own. */
  follows: v.optional(v.boolean(), false),
  /** The Grant List of the parent. */
  parent_list: v.nullish(
    v.object({
      title: v.nullish(v.string(), ''),
      grants: v.array(grantShape),
      /** For each place, the Grant List that the parent would have after a move there. */
      moved: v.nullish(v.record(v.string(), v.array(grantShape)), {}),
    }),
    null,
  ),
  /** For each place, the entries that the other Grant Lists of the tree would lose by a move there. */
  other_lists_lose: v.nullish(v.record(v.string(), v.array(grantShape)), {}),
});
export type PagePermissionFields = v.InferOutput<typeof pagePermissionFieldsShape>;
