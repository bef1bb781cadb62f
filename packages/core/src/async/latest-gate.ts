export interface LatestGate {
  /** Marks the start of a new request. The returned function tells whether no other request has begun since. */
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
