import * as v from 'valibot';

/** The results of the column statistics of a view, by the token of the column. */
export const columnFiguresShape = v.record(
  v.string(),
  v.object({
    /** The statistic for which the result was calculated. The view may have another one by now. */
    kind: v.string(),
    /** Null if no row has a value to calculate with. */
    value: v.optional(v.unknown()),
  }),
);
export type ColumnFigures = v.InferOutput<typeof columnFiguresShape>;
