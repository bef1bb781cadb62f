/** Keeps the result of a load. After a failed load, the next call loads again. */
export function createKeptLoad<Loaded>(fetchIt: () => Promise<Loaded>) {
  let kept: Loaded | null = null;
  return {
    load: async (): Promise<Loaded> => (kept ??= await fetchIt()),
    /** Returns the result of an earlier load, or null if none has finished. */
    loaded: () => kept,
  };
}
