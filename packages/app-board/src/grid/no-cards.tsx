import { EMPTY_CARD_LINES } from '@velmora/core/board/cards/card-words';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';

/** Stands in place of the cards when the frame has nothing else to say. */
export const NoCards = ({ view }: { view: RowState }) => (
  <p data-test="board-empty" className="py-16 text-center text-muted">
    {EMPTY_CARD_LINES[view]}
  </p>
);
