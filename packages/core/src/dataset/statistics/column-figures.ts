import * as v from 'valibot';

/** By the column's token, the figure of the statistic that the view shows under it. */
export const columnFiguresShape = v.record(
  v.string(),
  v.object({
    /** The kind that the figure was worked out for, which the view may have changed since. */
    kind: v.string(),
    /** Null when no row has a value to work with. */
    value: v.optional(v.unknown()),
  }),
);
export type ColumnFigures = v.InferOutput<typeof columnFiguresShape>;
export type StatisticFigure = ColumnFigures[string];
