import * as v from 'valibot';
import { grantShape, type Grant } from '../../permission/permission-answer';
import { maySaveDraft, type PermissionDraft } from '../../permission/permission-draft';

/** The fields that the response with the permissions of an item has only for a row. */
export const rowPermissionFieldsShape = v.object({
  /** Whether the row uses the Grant List of its table instead of one of its own. */
  follows: v.optional(v.boolean(), false),
  /** The Grant List of the table, with the table's name. */
  followed_list: v.nullish(v.object({ title: v.nullish(v.string(), ''), grants: v.array(grantShape) }), null),
});
export type RowPermissionFields = v.InferOutput<typeof rowPermissionFieldsShape>;

export interface RowFollowedList {
  title: string;
  grants: readonly Grant[];
}

/**
 * Whether the row uses the Grant List of its table. `chosen` is null until the person changes the switch, and `fields`
 * until they are read.
 */
export const rowFollows = (chosen: boolean | null, fields: RowPermissionFields | null): boolean =>
  chosen ?? fields?.follows ?? false;

export const mayChangeRowFollow = (draft: Pick<PermissionDraft, 'status' | 'mayManage'>): boolean =>
  maySaveDraft(draft);

/**
 * The Grant List of the table, which is shown in place of the row's own. `tableName` is the name that the page knows.
 */
export function rowFollowedList(
  fields: RowPermissionFields | null,
  follows: boolean,
  tableName: string | null,
): RowFollowedList | null {
  const list = follows ? fields?.followed_list : null;
  return list ? { title: tableName ?? list.title, grants: list.grants } : null;
}

export const rowFollowedListLine = (title: string) => `以下來自資料表「${title}」。`;
