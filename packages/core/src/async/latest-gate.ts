export interface LatestGate {
  /** Starts one more ask. The check that it returns stays true until the next `begin()`. */
  begin(): () => boolean;
}

/** For reads, searches and presses that a newer one may overtake: only the newest may write its result. */
export function createLatestGate(): LatestGate {
  let newest = 0;
  return {
    begin() {
      const own = ++newest;
      return () => own === newest;
    },
  };
}
