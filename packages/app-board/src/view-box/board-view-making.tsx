import { ViewMaking } from '@velmora/app-shared/table-view/making/view-making';
import { VIEW_WORDS } from '@velmora/core/table-view/view-words';
import { BoardViewBox } from './board-view-box';
import type { BoardMaking } from './use-board-making';

/** A view that is not saved yet can neither be deleted nor published. */
const nothingToTake = () => {};

export const BoardViewMaking = (making: BoardMaking) => (
  <ViewMaking
    {...making}
    word={VIEW_WORDS.board}
    templates="board"
    renderBox={({ table }, close, onSaved) => (
      <BoardViewBox
        view={null}
        table={table}
        onSaved={onSaved}
        onDeleted={nothingToTake}
        onPublished={nothingToTake}
        onClose={close}
      />
    )}
  />
);
