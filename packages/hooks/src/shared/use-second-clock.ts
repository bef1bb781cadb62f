import type { Timers } from '@velmora/core/time/timers';
import { useLayoutEffect, useState } from 'react';
import { createSecondClock, type SecondClock } from './second-clock';

/**
 * A clock that runs while `active` is true. For times of this computer, pass `systemTimers`. It starts before the first
 * paint, so that no old time is visible.
 */
export function useSecondClock(active: boolean, timers?: Timers): SecondClock {
  const [clock] = useState(() => createSecondClock(timers));
  useLayoutEffect(() => {
    if (!active) return undefined;
    clock.start();
    return clock.stop;
  }, [clock, active]);
  return clock;
}
