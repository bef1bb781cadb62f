import * as v from 'valibot';
import { fieldAccessMapShape, optionAccessShape } from '../../custom-table/table/field-access';
import { isJsonNode, type BodyDoc } from '../../document/body-doc';
import { idAsText, orAbsent } from '../../http/endpoint';

const right = v.nullish(v.boolean(), false);
const textOrNull = v.nullish(v.string(), null);

/**
 * The value of each field, by the field's id. Its shape depends on the field's type, and is not checked here: a
 * value that its field does not expect must not cost the reader the row.
 */
export const fieldValuesShape = v.record(v.string(), v.unknown());
export type FieldValues = v.InferOutput<typeof fieldValuesShape>;

export const customDataRowShape = v.object({
  id: idAsText,
  custom_table_id: idAsText,
  /** Null also when the reader may not see it. */
  title: textOrNull,
  shows_title: v.nullish(v.boolean(), true),
  shows_body: v.nullish(v.boolean(), true),
  /** The body as last saved. Most lists leave it out. */
  content: v.fallback(v.nullish(v.custom<BodyDoc>(isJsonNode), null), null),
  field_values: v.fallback(fieldValuesShape, () => ({})),

  /** What the reader may do with each card. Without the map every card is seen and may be changed. */
  field_access: v.optional(fieldAccessMapShape),
  option_access: v.optional(optionAccessShape),
  /** Set on a copy that is read offline. */
  read_only: v.nullish(v.boolean(), false),
  can_trash: right,
  can_delete_forever: right,

  pinned_at: textOrNull,
  archived_at: textOrNull,
  created_at: textOrNull,
  updated_at: textOrNull,

  /** Where the row's Grant List is read, for a reader who may. */
  permissions: textOrNull,
  /** The row follows the Grant List of its table. */
  inherits: v.nullish(v.boolean(), false),
  is_public: v.nullish(v.boolean(), false),
  /** The row's Custom Link. */
  slug: textOrNull,

  // Only the board's read has these.
  /** The row's title in each Board View, by the view's id. */
  board_titles: orAbsent(v.record(v.string(), v.nullable(v.string()))),
  owner: orAbsent(v.object({ id: idAsText, name: textOrNull })),
  /** `owner` for the row's owner. */
  my_role: orAbsent(v.string()),
  /** Shared with anybody at all. */
  is_shared: orAbsent(v.boolean()),
});

/** A row of a custom table as the site answers it. */
export type CustomDataRow = v.InferOutput<typeof customDataRowShape>;

/** A new row that the site does not hold yet. */
export type DraftRow = Omit<CustomDataRow, 'id'> & { id: null };

/** What a Row Modal may be open on. */
export type BoxRow = CustomDataRow | DraftRow;
