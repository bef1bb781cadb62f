import * as v from 'valibot';

const leftOut = new WeakSet<object>();

/**
 * A list or record that a save sends back whole. If a response leaves it out, it is empty, and `withKnown` tells it from one
 * that the site has sent empty.
 */
export const emptyIfLeftOut = <Shape extends v.GenericSchema<unknown, object>>(
  shape: Shape,
  makeEmpty: () => v.InferOutput<Shape>,
) =>
  v.pipe(
    v.nullish(shape, null),
    v.transform((sent): v.InferOutput<Shape> => {
      if (sent !== null) return sent as v.InferOutput<Shape>;
      const empty = makeEmpty();
      leftOut.add(empty);
      return empty;
    }),
  );

/**
 * A key that the site has left out of the newest values is as it was known before. Otherwise, the save that is made from
 * them would remove it.
 */
export function withKnown<Row extends object>(newest: Row, known: Partial<Row>): Row {
  const row = { ...newest };
  for (const key of Object.keys(known) as (keyof Row)[]) {
    const value: unknown = newest[key];
    const isLeftOut = value === undefined || (value instanceof Object && leftOut.has(value));
    if (isLeftOut) row[key] = known[key]!;
  }
  return row;
}
