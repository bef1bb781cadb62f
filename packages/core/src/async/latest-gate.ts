export interface LatestGate {
  /** Marks the start of a new request. The function that it returns stays true until the next `begin()`. */
  begin(): () => boolean;
}

/** Of several requests that overlap, lets only the newest write its result. */
export function createLatestGate(): LatestGate {
  let newest = 0;
  return {
    begin() {
      const own = ++newest;
      return () => own === newest;
    },
  };
}
