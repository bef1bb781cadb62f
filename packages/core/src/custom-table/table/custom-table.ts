import * as v from 'valibot';
import { idAsText, rowsOf } from '../../http/endpoint';
import { customTableFieldShape } from '../field/custom-table-field';

export const placeProjectShape = v.object({ id: idAsText, name: v.string() });

/** The project or place of a table or a view, for `groupByPlace`. */
export const placeRowEntries = {
  project: v.nullish(placeProjectShape, null),
  reader_is_member: v.nullish(v.boolean(), false),
  is_mine: v.nullish(v.boolean(), false),
};

const right = v.nullish(v.boolean(), false);

/** A setting of a view that refers to a field, such as `board_color_field_id`. */
const viewPickShape = v.object({
  view_id: idAsText,
  view_name: v.string(),
  kind: v.string(),
  pick: v.string(),
  field_id: v.number(),
});

/** All such settings of a view that the person may not see. Its name is left out. */
const unseenViewPicksShape = v.object({
  kind: v.string(),
  picks: v.array(v.object({ pick: v.string(), field_id: v.number() })),
});

export const customTableShape = v.object({
  id: idAsText,
  name: v.string(),
  ...placeRowEntries,

  /**
   * Includes disabled fields. A broken field makes the read fail, because a save sends the whole list back and would
   * delete a missing field.
   */
  fields: v.array(customTableFieldShape),
  /** The number of fields above 內容 in the default layout. If missing, all fields are above it. */
  fields_above_content: v.optional(v.number()),
  title_hidden: v.nullish(v.boolean(), false),
  content_hidden: v.nullish(v.boolean(), false),
  title_label: v.nullish(v.string(), null),
  content_label: v.nullish(v.string(), null),

  can_edit_table: right,
  can_edit_fields: right,
  can_create_row: right,
  can_view_rows: right,
  can_create_views: right,

  /** The settings of the table's views that refer to its fields. */
  view_picks: v.nullish(rowsOf(viewPickShape), () => []),
  unseen_view_picks: v.nullish(rowsOf(unseenViewPicksShape), () => []),

  /** The address of the Grant List with which a new view of the table starts. */
  view_starting_list: v.nullish(v.string(), null),
});

export type CustomTable = v.InferOutput<typeof customTableShape>;
export type ViewPick = v.InferOutput<typeof viewPickShape>;
export type UnseenViewPicks = v.InferOutput<typeof unseenViewPicksShape>;
