import {
  cardPlaceAmong,
  indexAfterRefusedRemoval,
  type CardOrder,
} from '@velmora/core/board/cards/card-order';
import { withCardMembers } from '@velmora/core/board/cards/drawn-cards';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { siteNow } from '@velmora/core/time/site-time';
import type { RowBatches } from '../../custom-data/rows-list/row-batches';
import type { CardChanges } from './card-changes';
import type { BoardCardRequests } from './card-requests';
import type { CardsSource } from './cards-source';

export interface CardEditsParts {
  requests: BoardCardRequests;
  changes: CardChanges;
  /** The order of the cards on the screen. Null if only the site can sort them. */
  order(): CardOrder | null;
  /** Called for a change of a card, because the open row has its own copy. */
  onCardChanged(rowId: string, change: Partial<CustomDataRow>): void;
  onRefused(error: unknown): void;
  now?(): Date;
}

export interface CardLists {
  /** The list that contains the card. */
  listWith(rowId: string): RowBatches | null;
  /** Called when the length of a list has changed. */
  onCounted?(): void;
  /** Called when a card was pinned or unpinned that is in no list. */
  onPinnedElsewhere(fresh: CustomDataRow): void;
}

type Steps = Pick<CardsSource, 'removeCard' | 'togglePin' | 'readCardAgain' | 'applySave'>;

export interface CardEdits extends Steps {
  /** Must be called when the cards were read from the start, because their lists then contain every card again. */
  listsRead(): void;
}

/**
 * Changes single cards without reading their list again. A change is shown at once. If the site refuses it, the card
 * returns to its place and is read again.
 */
export function createCardEdits(
  { requests, changes, order, onCardChanged, onRefused, now = siteNow }: CardEditsParts,
  { listWith, onCounted, onPinnedElsewhere }: CardLists,
): CardEdits {
  /**
   * Cards that were unpinned and now belong below the loaded ones, with their list. They appear when further cards are
   * read.
   */
  const below = new Map<string, RowBatches>();
  const holderOf = (rowId: string) => listWith(rowId) ?? below.get(rowId) ?? null;

  const countBy = (list: RowBatches, difference: number) => {
    const { rowCount } = list.store.getState();
    if (rowCount !== null) list.store.setState({ rowCount: rowCount + difference });
    onCounted?.();
  };

  /** For cards whose pin is being saved, the number of requests and the last known value on the site. */
  const runningPins = new Map<string, { count: number; known: string | null }>();

  let cardReads = 0;
  /** For each card, the number of its newest read that is out of date. Earlier reads are out of date too. */
  const readsPast = new Map<string, number>();

  const showPin = (rowId: string, pinned_at: string | null) => {
    const list = listWith(rowId);
    const held = list && cardIn(list, rowId);
    if (held) list.replace({ ...held, pinned_at });
    onCardChanged(rowId, { pinned_at });
  };

  /** Resolves to null if the read has failed or is out of date. */
  const readCard = async (rowId: string) => {
    const read = ++cardReads;
    const fresh = await requests.readCard(rowId).catch(() => null);
    if (!fresh || runningPins.has(rowId) || read <= (readsPast.get(rowId) ?? 0)) return null;
    readsPast.set(rowId, read);
    onCardChanged(rowId, fresh);
    return fresh;
  };

  const replaceIn = (list: RowBatches, fresh: CustomDataRow) =>
    list.replace(withCardMembers(cardIn(list, fresh.id), fresh));

  const place = (list: RowBatches, fresh: CustomDataRow) => {
    replaceIn(list, fresh);
    const { rows, tail } = list.store.getState();
    const comesBefore = order();
    // The card stays where it is if only the site can sort the cards, or if the list is being read from the start,
    // which brings every card to its place.
    if (!comesBefore || tail === 'waiting') return;
    const card = cardIn(list, fresh.id) ?? fresh;
    const others = rows.filter(({ id }) => id !== fresh.id);
    const at = cardPlaceAmong(others, card, comesBefore, tail === 'ended');
    if (at === null) {
      list.remove(fresh.id);
      below.set(fresh.id, list);
    } else {
      below.delete(fresh.id);
      list.setRows(others.toSpliced(at, 0, card));
    }
  };

  return {
    async removeCard({ id }, step) {
      const list = holderOf(id);
      below.delete(id);
      if (!list) return changes.send(() => step(id)).catch(onRefused);

      const { rows: before } = list.store.getState();
      const card = cardIn(list, id);
      list.remove(id);
      countBy(list, -1);
      const readsBefore = list.firstReadsSent();
      const putBack = () => {
        const { rows } = list.store.getState();
        // If the list was read from the start meanwhile, the card is already at its right place.
        if (!card || list.firstReadsSent() !== readsBefore || cardIn(list, id)) return;
        list.setRows(rows.toSpliced(indexAfterRefusedRemoval(rows, before, card, order()), 0, card));
        countBy(list, 1);
      };
      const send = async () => {
        try {
          await step(id);
        } catch (error) {
          putBack();
          throw error;
        }
      };
      await changes.send(() => list.change(send, { isAlreadyShown: true })).catch(onRefused);
    },

    async togglePin(row) {
      const { id } = row;
      const list = holderOf(id);
      const { pinned_at: shown } = (list && cardIn(list, id)) ?? row;
      const next = shown ? null : now().toISOString();
      const out = runningPins.get(id) ?? { count: 0, known: shown };
      out.count++;
      runningPins.set(id, out);
      showPin(id, next);

      const send = () => requests[next ? 'pin' : 'unpin'](id);
      try {
        await changes.send(() => (list ? list.change(send, { isAlreadyShown: true }) : send()));
        out.known = next;
      } catch (error) {
        onRefused(error);
      }

      readsPast.set(id, cardReads);
      out.count--;
      if (out.count > 0) return;
      runningPins.delete(id);
      showPin(id, out.known);
      const fresh = await readCard(id);
      if (!fresh) return;
      const holder = holderOf(id);
      if (holder) place(holder, fresh);
      else onPinnedElsewhere(fresh);
    },

    async readCardAgain(rowId) {
      const fresh = await readCard(rowId);
      const list = fresh && listWith(rowId);
      if (list) replaceIn(list, fresh);
    },

    applySave(saved) {
      const list = listWith(saved.id);
      const held = list && cardIn(list, saved.id);
      // The response to a save contains the old pin of the row, so the current one is kept.
      if (held) replaceIn(list, { ...saved, pinned_at: held.pinned_at });
    },

    listsRead: () => below.clear(),
  };
}

export const cardIn = ({ store }: RowBatches, rowId: string): CustomDataRow | undefined =>
  store.getState().rows.find(({ id }) => id === rowId);
