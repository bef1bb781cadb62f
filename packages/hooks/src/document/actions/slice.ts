/** A part of the actions store of the open page. `Reads` are the other parts that it uses. */
export type Slice<Own, Reads = unknown> = (
  set: (change: Partial<Own>) => void,
  get: () => Own & Reads,
) => Own;
