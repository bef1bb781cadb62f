/*
 * Loads the code of the making dialogs once a step other than 'none' begins, and draws nothing
 * until it is there.
 */
import { useLatePart } from '@velmora/shell/frame/use-late-part';
import type { CalendarMaking } from './use-calendar-making';

const loadBoxes = () => import('./calendar-view-making');

/** The boxes of 新增行事曆. */
export function CalendarViewMakingHost({ making, flow }: CalendarMaking) {
  const late = useLatePart(loadBoxes, making.step.kind !== 'none', making.close);
  return late && <late.CalendarViewMaking making={making} flow={flow} />;
}
