import { useLayoutEffect, useState } from 'react';
import { createSecondClock, type SecondClock } from './second-clock';

/** The clock of one list, which runs while `active`. It starts before painting, so no stale time shows. */
export function useSecondClock(active: boolean): SecondClock {
  const [clock] = useState(() => createSecondClock());
  useLayoutEffect(() => {
    if (!active) return undefined;
    clock.start();
    return clock.stop;
  }, [clock, active]);
  return clock;
}
