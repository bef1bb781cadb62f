import { CARDS_READ_FAILED } from '@velmora/core/board/board-frame-state';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { messageForPerson } from '@velmora/core/http/failure-lines';
import { createPageRows, type PageRows, type PageRowsParts } from '../../custom-data/rows-list/page-rows';
import type { RowStateStore } from '../../table-view/row-state-store';
import type { BoardReads } from './board-reads';
import { createCardEdits, type CardEdits, type CardEditsParts } from './card-edits';
import type { LeavingStep } from './card-requests';

export interface BoardCardsParts
  extends Pick<PageRowsParts, 'plain' | 'grouped' | 'drawsGroups'>, Omit<CardEditsParts, 'order'> {
  reads: Pick<BoardReads, 'asked' | 'answered' | 'failed' | 'order'>;
  rowState: RowStateStore;
}

/** The actions for a card. They get its row and never reject. */
export type CardActions = Record<LeavingStep | 'togglePin', (row: CustomDataRow) => Promise<void>>;

/** The cards on the screen. */
export interface BoardCards
  extends Omit<PageRows, 'source' | 'hasRead' | 'forget'>, Pick<CardEdits, 'applySave'> {
  actions: CardActions;
  /** Adds a row that was created on this page. */
  addCreated(row: CustomDataRow): void;
  /** Reads the cards if that has not been done yet. */
  ensureRead(): void;
}

export function createBoardCards({ reads, rowState, ...parts }: BoardCardsParts): BoardCards {
  const { source, ...rows }: PageRows = createPageRows({
    ...parts,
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
  const edits = createCardEdits(
    { ...parts, order: reads.order },
    { source, rereadLoaded: rows.rereadLoaded },
  );
  const leaving = (step: LeavingStep) => (row: CustomDataRow) => edits.removeCard(row, parts.requests[step]);

  return {
    ...rows,
    actions: {
      archive: leaving('archive'),
      unarchive: leaving('unarchive'),
      trash: leaving('trash'),
      restore: leaving('restore'),
      forceDelete: leaving('forceDelete'),
      togglePin: edits.togglePin,
    },
    ensureRead() {
      if (!rows.hasRead()) void rows.load();
    },
    addCreated: (row) => source().created(row),
    applySave: edits.applySave,
  };
}
