import { useViewMaking } from '@velmora/app-shared/table-view/use-view-making';
import { useViewMakeFlow } from '@velmora/hooks/table-view/making/use-view-make-flow';
import { useBoard } from '../board-context';

/** 新增看板: which of its boxes is open, and how the view is made. */
export function useBoardMaking() {
  const { pick } = useBoard().stores;
  const flow = useViewMakeFlow('board', {
    pickedIds: () => pick.getState().activeViewIds,
    pickAlone: (viewId) => pick.getState().setViewFilter(viewId),
  });
  return { flow, making: useViewMaking(flow) };
}

export type BoardMaking = ReturnType<typeof useBoardMaking>;
