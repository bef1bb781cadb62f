import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { useCallback, useEffect, useState } from 'react';

export const WORK_STOP_HOLD_MS = 600;

/** Delays the button 停止工作 after a message was sent. It replaces 送出, and a double click would press it. */
export function useWorkStopHold(timers: Timers = systemTimers): {
  isHeld: boolean;
  holdAfterSend: () => void;
} {
  const [sendsHeld, setSendsHeld] = useState(0);
  useEffect(
    () => (sendsHeld > 0 ? timers.after(WORK_STOP_HOLD_MS, () => setSendsHeld(0)) : undefined),
    [sendsHeld, timers],
  );
  return { isHeld: sendsHeld > 0, holdAfterSend: useCallback(() => setSendsHeld((count) => count + 1), []) };
}
