import { firstAmongItsPin } from '@velmora/core/board/cards/card-order';
import {
  createRowBatches,
  type RowBatches,
  type RowBatchesParts,
} from '../../custom-data/rows-list/row-batches';
import { cardIn, createCardEdits, type CardEditsParts } from './card-edits';
import type { CardsSource } from './cards-source';

/** The cards as one list. */
export function createFlatCards(
  listParts: Pick<RowBatchesParts, 'read' | 'readFirstAgain' | 'inUse'>,
  parts: CardEditsParts,
): CardsSource {
  const batches: RowBatches = createRowBatches({ ...listParts, positionOfCreated: firstAmongItsPin });
  const { listsRead, ...edits } = createCardEdits(parts, {
    listWith: (rowId) => (cardIn(batches, rowId) ? batches : null),
    onPinnedElsewhere(fresh) {
      // Pinned cards come first, so the first cards are read again. The card may not have been loaded before, if its
      // row was opened by a link.
      if (fresh.pinned_at) batches.requestFirstRead();
    },
  });

  return {
    ...edits,
    list: batches.store,
    async read(options) {
      const outcome = await batches.readFirst(options);
      if (outcome.kind === 'answered') listsRead();
      return outcome;
    },
    readNext: batches.readNext,
    retry: batches.retry,
    addCreated: batches.addCreated,
    forget() {
      listsRead();
      batches.forget();
    },
  };
}
