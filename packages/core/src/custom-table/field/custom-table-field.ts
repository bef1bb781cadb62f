import * as v from 'valibot';
import type { DatetimeMode } from '../../datetime/datetime-field';
import { idAsText } from '../../http/endpoint';

const isText = (value: unknown) => typeof value === 'string';
const textOrNull = v.nullish(v.string(), null);
const idOrNull = v.nullish(v.number(), null);

/** An option of a 選項 field. */
export interface FieldOption {
  id: string;
  name: string;
}

const fieldOptionShape = v.pipe(
  v.looseObject({ id: idAsText, name: v.string() }),
  v.transform((option): FieldOption => option),
);

const fieldEntries = {
  id: v.number(),
  /** Null only for a field of a table that is not saved yet. */
  custom_table_id: v.nullish(idAsText, null),
  name: v.nullish(v.string(), ''),
  /** A `CustomTableFieldType`, or a type that this build does not know. */
  type: v.string(),
  sort_order: v.nullish(v.number(), 0),
  is_multiple: v.nullish(v.boolean(), false),
  /** A disabled field keeps its values, but is not shown and cannot be chosen anywhere. */
  is_hidden: v.nullish(v.boolean(), false),

  options: v.nullish(v.array(fieldOptionShape), null),
  /** The colour of each option, by option id. */
  option_colors: v.nullish(v.record(v.string(), v.string()), null),

  // A value that this build does not know is kept unchanged, because saving the table sends every field back.
  checkbox_style: v.optional(v.custom<'checkbox' | 'toggle'>(isText), 'checkbox'),
  checkbox_true_text: v.nullish(v.string(), ''),
  checkbox_false_text: v.nullish(v.string(), ''),

  datetime_mode: v.optional(v.custom<DatetimeMode>(isText), 'datetime'),
  datetime_same_day: v.nullish(v.boolean(), false),
  datetime_min_time: textOrNull,
  datetime_max_time: textOrNull,

  relation_table_id: v.nullish(idAsText, null),
  relation_pair: v.nullish(v.boolean()),
  relation_pair_name: textOrNull,
  relation_pair_field_id: idOrNull,

  rollup_relation_field_id: idOrNull,
  /** `title`, or `field:` and the id of a field in the linked table. */
  rollup_read_field: textOrNull,
  rollup_calculation: textOrNull,

  formula: textOrNull,
  formula_result_type: textOrNull,
  formula_list_of: textOrNull,

  /** Why the value cannot be calculated, such as `target_table_gone`. */
  broken: textOrNull,
};

type Answered = v.InferOutput<v.ObjectSchema<typeof fieldEntries, undefined>>;

/** A field as the site sends it. Settings that this build does not know are kept for the next save. */
export interface CustomTableField extends Answered {
  relation_pair: boolean;
}

export const customTableFieldShape = v.pipe(
  v.looseObject(fieldEntries),
  v.transform((field): CustomTableField => ({
    ...field,
    relation_pair: field.relation_pair ?? field.relation_pair_field_id !== null,
  })),
);
