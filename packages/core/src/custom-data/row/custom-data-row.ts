import * as v from 'valibot';
import { fieldAccessMapShape, optionAccessShape } from '../../custom-table/table/field-access';
import { isJsonNode, type BodyDoc } from '../../document/body-doc';
import { idAsText, lenientOptional } from '../../http/endpoint';

const right = v.nullish(v.boolean(), false);
const textOrNull = v.nullish(v.string(), null);

/**
 * The value of each field, by field id. Its shape depends on the type of the field. It is not checked here, so that an
 * unexpected value does not make the whole row unreadable.
 */
export const fieldValuesShape = v.record(v.string(), v.unknown());
export type FieldValues = v.InferOutput<typeof fieldValuesShape>;

export const customDataRowShape = v.object({
  id: idAsText,
  custom_table_id: idAsText,
  /** Also null if the person may not see the title. */
  title: textOrNull,
  shows_title: v.nullish(v.boolean(), true),
  shows_body: v.nullish(v.boolean(), true),
  /** The last saved body. Most lists do not have it. */
  content: v.fallback(v.nullish(v.custom<BodyDoc>(isJsonNode), null), null),
  field_values: v.fallback(fieldValuesShape, () => ({})),

  /** What the person may do with each field, by its token. If missing, all fields can be seen and changed. */
  field_access: v.optional(fieldAccessMapShape),
  option_access: v.optional(optionAccessShape),
  /** True for a copy that was read offline. */
  read_only: v.nullish(v.boolean(), false),
  can_trash: right,
  can_delete_forever: right,

  pinned_at: textOrNull,
  /** Null if the row is not archived. If it is missing, that is not known. */
  archived_at: v.optional(v.nullable(v.string())),
  created_at: textOrNull,
  updated_at: textOrNull,

  /** The address of the row's Grant List. Null for people who may not read it. */
  permissions: textOrNull,
  /** Whether the row uses the Grant List of its table. */
  inherits: v.nullish(v.boolean(), false),
  is_public: v.nullish(v.boolean(), false),
  /** The Custom Link of the row. */
  slug: textOrNull,

  // Only set in the rows of a board.
  /** The row's title in each Board View, by view id. */
  board_titles: lenientOptional(v.record(v.string(), v.nullable(v.string()))),
  owner: lenientOptional(v.object({ name: textOrNull })),
  /** `owner` if the person owns the row. */
  my_role: lenientOptional(v.string()),
  /** Whether the row is shared with anybody. */
  is_shared: lenientOptional(v.boolean()),
});

/** A row of a custom table as the site sends it. */
export type CustomDataRow = v.InferOutput<typeof customDataRowShape>;

/** A new row that has not been sent to the site yet. */
export type DraftRow = Omit<CustomDataRow, 'id'> & { id: null };

/** A row that is open in a dialog, whether saved or new. */
export type BoxRow = CustomDataRow | DraftRow;
