import { workedTimeText, type TimedWork } from '@velmora/core/workflow/run/run-time-words';
import type { SecondClock } from '@velmora/hooks/shared/second-clock';
import { useStore } from 'zustand';

export interface WorkedTimeProps {
  of: TimedWork;
  /** The clock must run while anything in the list is still working. */
  clock: SecondClock;
}

/** The duration of a run or a row. A tick renders only the times that change. */
export function WorkedTime({ of, clock }: WorkedTimeProps) {
  const text = useStore(clock.store, ({ nowMs }) => workedTimeText(of, nowMs));
  return text && <span className="shrink-0 whitespace-nowrap">{text}</span>;
}
