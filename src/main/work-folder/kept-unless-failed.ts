/** Runs `read` at the first call and shares its result with all later ones. After a failure the next call reads again. */
export function keptUnlessFailed<Value>(read: () => Promise<Value>): () => Promise<Value> {
  let kept: Promise<Value> | undefined;
  return () =>
    (kept ??= read().catch((error: unknown) => {
      kept = undefined;
      throw error;
    }));
}
