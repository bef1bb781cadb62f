/** One part of the open page's actions store. `Reads` is what it needs of the other parts. */
export type Slice<Own, Reads = unknown> = (
  set: (change: Partial<Own>) => void,
  get: () => Own & Reads,
) => Own;
