/**
 * Calls `begin` once `ready` has resolved. Returns the function that ends what `begin` started, or prevents the call.
 */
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
