/**
 * A property that only one of the program's windows has at a time. The main process tells each window whether it has
 * it.
 */
export interface WindowFlag {
  ask(): Promise<boolean>;
  onChange(listener: (isThisWindow: boolean) => void): () => void;
  /** Called with the first response of the main process, and at each change. */
  follow(isThisWindow: boolean): void;
  /** Called if the first request failed. Changes are still reported. */
  onFailure?(error: unknown): void;
}

/** For work that only one window of the program may do. Returns the function that stops following. */
export function followWindowFlag({ ask, onChange, follow, onFailure = () => {} }: WindowFlag): () => void {
  let hasChanged = false;
  const stop = onChange((isThisWindow) => {
    hasChanged = true;
    follow(isThisWindow);
  });
  ask().then((isThisWindow) => {
    // A change is newer than the response, even if it arrived earlier.
    if (!hasChanged) follow(isThisWindow);
  }, onFailure);

  return () => {
    hasChanged = true;
    stop();
  };
}
