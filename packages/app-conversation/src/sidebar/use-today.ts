import { dateKeyOf } from '@velmora/core/time/time-words';
import { systemTimers } from '@velmora/core/time/timers';
import { useEffect, useState } from 'react';

const LOOK_EVERY_MS = 60_000;

/** A moment of the present day. It changes once a day, when a row's "14:02" has to become "昨天". */
export function useToday(): Date {
  const [today, setToday] = useState(() => new Date());
  useEffect(
    () =>
      systemTimers.every(LOOK_EVERY_MS, () => {
        const now = new Date();
        if (dateKeyOf(now) !== dateKeyOf(today)) setToday(now);
      }),
    [today],
  );
  return today;
}
