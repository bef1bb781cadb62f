import { workedTimeText, type Worked } from '@velmora/core/workflow/run/run-time-words';
import type { SecondClock } from '@velmora/hooks/shared/second-clock';
import { useStore } from 'zustand';

export interface WorkedTimeProps {
  of: Worked;
  /** Runs while anything on the list still works. */
  clock: SecondClock;
}

/** How long a run or a pass has taken. A tick draws nothing but the times that move. */
export function WorkedTime({ of, clock }: WorkedTimeProps) {
  const text = useStore(clock.store, ({ nowMs }) => workedTimeText(of, nowMs));
  return text && <span className="shrink-0 whitespace-nowrap">{text}</span>;
}
