import * as v from 'valibot';

const oneOf = <const Words extends readonly string[]>(...words: Words) => v.optional(v.picklist(words));
const text = v.optional(v.string());

/** How each filter line travels. A line has the keys of its own kind alone. */
export const fieldFilterWireShape = v.object({
  /** A tick box. */
  is: oneOf('on', 'off'),
  /** A part of a text, trimmed. */
  contains: text,
  /** The bounds of a number, both included, as decimal text. */
  min: text,
  max: text,
  /** The ids of choices, people or linked rows: a row with at least one of them is kept. */
  any: v.optional(v.array(v.string())),
  /** Instants, both included. */
  from: text,
  to: text,
  /** In place of the keys of a line's own kind. */
  presence: oneOf('empty', 'notEmpty'),
});
export type FieldFilterWire = v.InferOutput<typeof fieldFilterWireShape>;

/** By the line's key: `title`, or the field's id. */
export const filterLinesWireShape = v.record(v.string(), fieldFilterWireShape);
export type FilterLinesWire = v.InferOutput<typeof filterLinesWireShape>;

/** The Row Filter of one view as a read sends it. */
export interface RowFilterWire {
  filters: FilterLinesWire;
}

/** The Row Filters of several views, by the view's id. */
export interface ViewFiltersWire {
  view_filters: Record<string, FilterLinesWire>;
}
