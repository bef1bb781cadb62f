import * as v from 'valibot';

const oneOf = <const Words extends readonly string[]>(...words: Words) => v.optional(v.picklist(words));
const text = v.optional(v.string());

/** A filter line in a request. It has only the keys of its own kind. */
const fieldFilterWireShape = v.object({
  /** For a check box. */
  is: oneOf('on', 'off'),
  /** For a text that must contain this. */
  contains: text,
  /** For a number: the lowest and the highest value, both included. */
  min: text,
  max: text,
  /** The ids of options, people or linked rows. A row matches if it has at least one of them. */
  any: v.optional(v.array(v.string())),
  /** For a time: the first and the last moment, both included. */
  from: text,
  to: text,
  /** Replaces the other keys for the conditions 空值 and 非空值. */
  presence: oneOf('empty', 'notEmpty'),
});
export type FieldFilterWire = v.InferOutput<typeof fieldFilterWireShape>;

/** By the key of the line: `title`, or the id of the field. */
export const filterLinesWireShape = v.record(v.string(), fieldFilterWireShape);
export type FilterLinesWire = v.InferOutput<typeof filterLinesWireShape>;

/** The filter of a view in a request. */
export interface RowFilterWire {
  filters: FilterLinesWire;
}

/** The filters of several views, by view id. */
export interface ViewFiltersWire {
  view_filters: Record<string, FilterLinesWire>;
}
