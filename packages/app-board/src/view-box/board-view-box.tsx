/*
 * Adds the board's own settings to the shared view dialog, by an extension that the dialogs for a
 * new board use too.
 */
import {
  ViewBox,
  type KindViewBoxProps,
  type ViewBoxExtension,
} from '@velmora/app-shared/table-view/view-box/view-box';
import { boardViewPicks } from '@velmora/hooks/board/view-box/board-view-picks';
import { BoardViewPicksPanel } from './board-view-picks-panel';

/** The additional settings of a board. */
export const BOARD_VIEW_BOX: ViewBoxExtension<'board'> = {
  picks(context) {
    const picks = boardViewPicks(context);
    // The panel holds the same `picks` that are spread into the result, so both work on one state.
    return {
      ...picks,
      panel: (canEdit) => <BoardViewPicksPanel picks={picks} fields={context.fields} canEdit={canEdit} />,
    };
  },
};

/** The settings of one board. */
const BoardViewBox = (props: KindViewBoxProps<'board'>) => (
  <ViewBox {...props} kind="board" extension={BOARD_VIEW_BOX} />
);

export default BoardViewBox;
