export interface KeptLoad<Loaded> {
  load(): Promise<Loaded>;
  /** Returns the result of an earlier load, or null if none has finished. */
  loaded(): Loaded | null;
}

/** Keeps the result of a load. After a failed load, the next call loads again. */
export function createKeptLoad<Loaded>(fetchIt: () => Promise<Loaded>): KeptLoad<Loaded> {
  let kept: Loaded | null = null;
  return { load: async () => (kept ??= await fetchIt()), loaded: () => kept };
}
