/** Something that is true of one of the program's windows at a time, as the main process tells each of them. */
export interface WindowFlag {
  ask(): Promise<boolean>;
  onChange(listener: (isThisWindow: boolean) => void): () => void;
  /** Called once the main process has said whether it is this window, and at each change. */
  follow(isThisWindow: boolean): void;
  /** The first ask failed; changes are still heard. */
  onFailure?(error: unknown): void;
}

/** For what must happen once for the computer, however many windows are open. The returned function ends it. */
export function followWindowFlag({ ask, onChange, follow, onFailure = () => {} }: WindowFlag): () => void {
  let heard = false;
  const stop = onChange((isThisWindow) => {
    heard = true;
    follow(isThisWindow);
  });
  ask().then((isThisWindow) => {
    // A change is newer than the answer, even when it is heard first.
    if (!heard) follow(isThisWindow);
  }, onFailure);

  return () => {
    heard = true;
    stop();
  };
}
