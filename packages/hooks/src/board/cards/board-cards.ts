import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { CARDS_READ_FAILED } from '@velmora/core/board/board-frame-state';
import { messageForPerson } from '@velmora/core/http/failure-lines';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ReadOutcome, RowBatchesState } from '../../custom-data/rows-list/row-batches';
import type { RowStateStore } from '../../table-view/row-state-store';
import type { BoardReads } from './board-reads';
import type { BoardCardRequests, LeavingStep } from './card-requests';
import type { CardsSource } from './cards-source';

export interface BoardCardsState extends RowBatchesState {
  /** The error message of the newest read that the person requested. Empty if it has not failed. */
  readFailed: string;
  /** Whether the cards are in the columns of a Group Field. */
  isGrouped: boolean;
}

export interface BoardCardsParts {
  flat: CardsSource;
  grouped: CardsSource;
  /** Whether the next read returns groups. */
  drawsGroups(): boolean;
  reads: Pick<BoardReads, 'asked' | 'answered' | 'failed'>;
  rowState: RowStateStore;
  requests: BoardCardRequests;
}

/** The actions for a card. They get its row and never reject. */
export type CardActions = Record<LeavingStep | 'togglePin', (row: CustomDataRow) => Promise<void>>;

/** The cards on the screen. */
export interface BoardCards extends Pick<
  CardsSource,
  'readNext' | 'readCardAgain' | 'addCreated' | 'applySave'
> {
  store: StoreApi<BoardCardsState>;
  actions: CardActions;
  /** Reads the cards from the start with the current filters and order. Never rejects. */
  reload(): Promise<void>;
  /**
   * Reads the same number of cards again in the background. If the first read is still running, it is sent again,
   * because its response may be out of date.
   */
  rereadHeld(): Promise<ReadOutcome['kind']>;
  /** Repeats a failed read. */
  retry(): Promise<void>;
  /** Reads the cards if that has not been done yet. */
  ensureRead(): void;
  /**
   * Reads the cards if they must now be shown in the other way (in groups or as one list), for example after the
   * connection was lost.
   */
  followCardsSource(): void;
}

/** The cards as one list or in groups. Each read from the start decides which of the two is shown. */
export function createBoardCards(parts: BoardCardsParts): BoardCards {
  const { flat, grouped, drawsGroups, reads, rowState, requests } = parts;
  let source = flat;
  let hasRead = false;
  const store = createStore<BoardCardsState>(() => ({
    ...flat.list.getState(),
    // Initially true, because an empty list would look like a board without cards.
    loadingFirst: true,
    readFailed: '',
    isGrouped: false,
  }));
  const show = () => {
    const list = source.list.getState();
    store.setState({ ...list, loadingFirst: !hasRead || list.loadingFirst, isGrouped: source === grouped });
  };
  for (const each of [flat, grouped]) {
    each.list.subscribe(() => {
      if (each === source) show();
    });
  }

  const nextSource = () => (drawsGroups() ? grouped : flat);

  const reload = async () => {
    hasRead = true;
    if (source !== nextSource()) {
      source = nextSource();
      // The other list may still contain cards from an earlier read with other filters or another order.
      source.forget();
      show();
    }
    const read = source;
    const reading = read.read();
    const asked = reads.asked().rowState;
    const outcome = await reading;
    if (outcome.kind === 'overtaken' || read !== source) return;
    if (outcome.kind === 'answered') {
      reads.answered();
      rowState.getState().answered(asked);
      store.setState({ readFailed: '' });
      return;
    }
    // If the cards belong to another Row State, they are removed, because their menus would contain the wrong actions.
    if (rowState.getState().failed(asked) || reads.failed()) read.forget();
    store.setState({ readFailed: messageForPerson(outcome.error, CARDS_READ_FAILED) });
  };

  const rereadHeld = async (): Promise<ReadOutcome['kind']> => {
    if (!hasRead) return 'overtaken';
    const isLoadingFirst = () => source.list.getState().loadingFirst;
    if (source !== nextSource() || isLoadingFirst()) {
      await reload();
      return store.getState().readFailed === '' ? 'answered' : 'failed';
    }
    const read = source;
    const outcome = await read.read({ quiet: true, held: true });
    if (read !== source) return 'overtaken';
    if (outcome.kind !== 'answered') return outcome.kind;
    reads.answered();
    rowState.getState().answered(reads.asked().rowState);
    store.setState({ readFailed: '' });
    return 'answered';
  };

  const leaving = (step: LeavingStep) => (row: CustomDataRow) => source.removeCard(row, requests[step]);

  return {
    store,
    actions: {
      archive: leaving('archive'),
      unarchive: leaving('unarchive'),
      trash: leaving('trash'),
      restore: leaving('restore'),
      forceDelete: leaving('forceDelete'),
      togglePin: (row) => source.togglePin(row),
    },
    reload,
    rereadHeld,
    readNext: () => source.readNext(),
    retry: () => (store.getState().readFailed ? reload() : source.retry()),
    ensureRead() {
      if (!hasRead) void reload();
    },
    followCardsSource() {
      if (hasRead && source !== nextSource()) void reload();
    },
    readCardAgain: (rowId) => source.readCardAgain(rowId),
    addCreated: (row) => source.addCreated(row),
    applySave: (saved) => source.applySave(saved),
  };
}
