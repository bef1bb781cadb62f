/** Begins what stands on something that is still on its way. The answer ends it, also before it has begun. */
export function beginWhenReady<Ready>(
  ready: Promise<Ready>,
  begin: (ready: Ready) => () => void,
  onFailure: (error: unknown) => void,
): () => void {
  let hasEnded = false;
  let end = () => {};
  ready
    .then((there) => {
      if (!hasEnded) end = begin(there);
    })
    .catch(onFailure);
  return () => {
    hasEnded = true;
    end();
  };
}
