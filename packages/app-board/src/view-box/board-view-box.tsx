import {
  ViewBox,
  type ViewBoxExtension,
  type ViewBoxProps,
} from '@velmora/app-shared/table-view/view-box/view-box';
import { boardViewPicks } from '@velmora/hooks/board/view-box/board-view-picks';
import { BoardViewPicksPanel } from './board-view-picks-panel';

/** What a board adds to the settings that every view has. */
const BOARD_VIEW_BOX: ViewBoxExtension<'board'> = {
  picks(context) {
    const picks = boardViewPicks(context);
    return {
      ...picks,
      panel: (canEdit) => <BoardViewPicksPanel picks={picks} fields={context.fields} canEdit={canEdit} />,
    };
  },
};

/** The settings of one board, or of one that is not saved yet. Key it as the View Box asks. */
export const BoardViewBox = (props: Omit<ViewBoxProps<'board'>, 'kind' | 'extension'>) => (
  <ViewBox {...props} kind="board" extension={BOARD_VIEW_BOX} />
);
