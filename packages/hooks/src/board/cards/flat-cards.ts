import { firstAmongItsPin } from '@velmora/core/board/cards/card-order';
import {
  createRowBatches,
  type RowBatches,
  type RowBatchesParts,
} from '../../custom-data/rows-list/row-batches';
import { cardIn, createCardHands, type CardHandsParts } from './card-hands';
import type { CardsSource } from './cards-source';

/** The cards as one list. */
export function createFlatCards(
  { read, readFirstAgain }: Pick<RowBatchesParts, 'read' | 'readFirstAgain'>,
  parts: CardHandsParts,
): CardsSource {
  const batches: RowBatches = createRowBatches({ read, readFirstAgain, bornStandsAt: firstAmongItsPin });
  const { listsRead, ...hands } = createCardHands(parts, {
    listWith: (rowId) => (cardIn(batches, rowId) ? batches : null),
    onPinnedElsewhere(fresh) {
      // Pinned cards lead the list, so its beginning now has one more, such as the row of a box that a link opened.
      if (fresh.pinned_at) batches.oweFirstRead();
    },
  });

  return {
    ...hands,
    list: batches.store,
    async read(options) {
      const outcome = await batches.readFirst(options);
      if (outcome.kind === 'answered') listsRead();
      return outcome;
    },
    readNext: batches.readNext,
    retry: batches.retry,
    addBorn: batches.addBorn,
    forget() {
      listsRead();
      batches.forget();
    },
  };
}
