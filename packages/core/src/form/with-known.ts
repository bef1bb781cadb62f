import * as v from 'valibot';

const leftOut = new WeakSet<object>();

/**
 * The shape of a list or record that a save sends back whole. If a response leaves it out, it is read as an empty one,
 * which `withKnown` can tell from one that the site has sent empty.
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
 * Fills in the keys that the site has left out of the newest values with the last known ones. Otherwise, a save of these
 * values would remove them.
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
