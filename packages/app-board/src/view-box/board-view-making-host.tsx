/*
 * Loads the dialogs for a new board on demand, once the step of `making` is no longer `none`.
 */
import { useLatePart } from '@velmora/shell/frame/use-late-part';
import type { BoardMaking } from './use-board-making';

const loadBoxes = () => import('./board-view-making');

/** The boxes of 新增看板. */
export function BoardViewMakingHost({ making, flow }: BoardMaking) {
  const late = useLatePart(loadBoxes, making.step.kind !== 'none', making.close);
  return late && <late.BoardViewMaking making={making} flow={flow} />;
}
