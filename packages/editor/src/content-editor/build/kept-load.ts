export interface KeptLoad<Loaded> {
  load(): Promise<Loaded>;
  /** What an earlier load brought, or null while none has finished. */
  loaded(): Loaded | null;
}

/** Keeps what a load brought. A failed load keeps nothing, so the next call loads again. */
export function createKeptLoad<Loaded>(fetchIt: () => Promise<Loaded>): KeptLoad<Loaded> {
  let kept: Loaded | null = null;
  return { load: async () => (kept ??= await fetchIt()), loaded: () => kept };
}
