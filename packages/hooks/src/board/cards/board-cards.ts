import { CARDS_READ_FAILED } from '@velmora/core/board/board-frame-state';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { messageForPerson } from '@velmora/core/http/failure-lines';
import { createPageRows, type PageRows, type PageRowsParts } from '../../custom-data/rows-list/page-rows';
import type { RowStateStore } from '../../table-view/row-state-store';
import type { BoardReads } from './board-reads';
import type { BoardCardRequests, LeavingStep } from './card-requests';
import type { CardsSource } from './cards-source';

export interface BoardCardsParts extends Pick<
  PageRowsParts<CardsSource>,
  'unsaved' | 'plain' | 'grouped' | 'drawsGroups'
> {
  reads: Pick<BoardReads, 'asked' | 'answered' | 'failed'>;
  rowState: RowStateStore;
  requests: BoardCardRequests;
}

/** The actions for a card. They get its row and never reject. */
export type CardActions = Record<LeavingStep | 'togglePin', (row: CustomDataRow) => Promise<void>>;

/** The cards on the screen. */
export interface BoardCards
  extends
    Omit<PageRows<CardsSource>, 'source' | 'hasRead' | 'forget'>,
    Pick<CardsSource, 'addCreated' | 'applySave'> {
  actions: CardActions;
  /** Reads the cards if that has not been done yet. */
  ensureRead(): void;
}

export function createBoardCards({ reads, rowState, requests, ...lists }: BoardCardsParts): BoardCards {
  const { source, ...rows }: PageRows<CardsSource> = createPageRows({
    ...lists,
    onAnswered() {
      reads.answered();
      rowState.getState().answered(reads.asked().rowState);
    },
    // If the cards belong to another Row State, they are removed, because their menus would contain the wrong actions.
    onFailed: () => rowState.getState().failed(reads.asked().rowState) || reads.failed(),
    failureLine: (error) => messageForPerson(error, CARDS_READ_FAILED),
    // Before the first read, an empty list would look like a board without cards.
    shown: ({ loadingFirst }, hasRead) => ({ loadingFirst: loadingFirst || !hasRead }),
  });
  const change = async (send: (list: CardsSource) => Promise<void>) => {
    const changed = source();
    await send(changed);
    // The cards may have been grouped meanwhile, and read before the site had done it.
    if (source() !== changed) void rows.rereadHeld();
  };
  const leaving = (step: LeavingStep) => (row: CustomDataRow) =>
    change((list) => list.removeCard(row, requests[step]));

  return {
    ...rows,
    actions: {
      archive: leaving('archive'),
      unarchive: leaving('unarchive'),
      trash: leaving('trash'),
      restore: leaving('restore'),
      forceDelete: leaving('forceDelete'),
      togglePin: (row) => change((list) => list.togglePin(row)),
    },
    ensureRead() {
      if (!rows.hasRead()) void rows.load();
    },
    addCreated: (row) => source().addCreated(row),
    applySave: (saved) => source().applySave(saved),
  };
}
