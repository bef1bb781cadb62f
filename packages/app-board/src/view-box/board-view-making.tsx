/*
 * Runs the shared dialogs for a new view as a board, with the same extension as the settings
 * dialog.
 */
import { ViewMaking } from '@velmora/app-shared/table-view/making/view-making';
import type { NewView } from '@velmora/app-shared/table-view/use-view-page';
import { BOARD_VIEW_BOX } from './board-view-box';

/** The dialogs of 新增看板. */
const BoardViewMaking = (newView: NewView<'board'>) => (
  <ViewMaking {...newView} kind="board" extension={BOARD_VIEW_BOX} />
);

export default BoardViewMaking;
