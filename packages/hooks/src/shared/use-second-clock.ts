import type { Timers } from '@velmora/core/time/timers';
import { useLayoutEffect, useState } from 'react';
import { createSecondClock, type SecondClock } from './second-clock';

/** The clock of one list, which runs while `active`. For what this computer began, hand in `systemTimers`. It starts before painting, so no stale time shows. */
export function useSecondClock(active: boolean, timers?: Timers): SecondClock {
  const [clock] = useState(() => createSecondClock(timers));
  useLayoutEffect(() => {
    if (!active) return undefined;
    clock.start();
    return clock.stop;
  }, [clock, active]);
  return clock;
}
