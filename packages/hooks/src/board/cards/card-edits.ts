import { cardPlaceAmong, type CardOrder } from '@velmora/core/board/cards/card-order';
import { withCardMembers } from '@velmora/core/board/cards/drawn-cards';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { RowPatch } from '@velmora/core/custom-data/row/row-patch';
import { siteNow } from '@velmora/core/time/site-time';
import type { RowBatches } from '../../custom-data/rows-list/row-batches';
import type { UnsavedRows } from '../../custom-data/unsaved-rows/unsaved-rows';
import type { BoardCardRequests } from './card-requests';
import type { CardsSource } from './cards-source';

export interface CardEditsParts {
  requests: BoardCardRequests;
  unsaved: UnsavedRows;
  /** The order of the cards on the screen. Null if only the site can sort them. */
  order(): CardOrder | null;
  /** Called with a card that was read, because the open row has its own copy. */
  onCardRead(fresh: CustomDataRow): void;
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

type Steps = Pick<CardsSource, 'removeCard' | 'togglePin' | 'applySave'>;

export interface CardEdits extends Steps {
  /** Must be called when the cards were read from the start, because their lists then contain every card again. */
  listsRead(): void;
}

/** Changes single cards without reading their list again. The lists change when the site has done it. */
export function createCardEdits(
  { requests, unsaved, order, onCardRead, onRefused, now = siteNow }: CardEditsParts,
  { listWith, onCounted, onPinnedElsewhere }: CardLists,
): CardEdits {
  /**
   * Cards that were unpinned and now belong below the loaded ones, with their list. They appear when further cards are
   * read.
   */
  const below = new Map<string, RowBatches>();
  /** For each card, the number of its newest read. */
  const cardReads = new Map<string, number>();

  /** Resolves to null if the read has failed or is out of date. */
  const readCard = async (rowId: string) => {
    const read = (cardReads.get(rowId) ?? 0) + 1;
    cardReads.set(rowId, read);
    const fresh = await requests.readCard(rowId).catch(() => null);
    if (!fresh || cardReads.get(rowId) !== read) return null;
    onCardRead(fresh);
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

  /** Shows and sends a change of a card, and then lets `land` update its list. */
  const change = async (
    rowId: string,
    patch: RowPatch,
    send: () => Promise<void>,
    land: (list?: RowBatches) => unknown,
  ) => {
    const holder = () => listWith(rowId) ?? below.get(rowId);
    const save = () =>
      unsaved.save(rowId, patch, async () => {
        await send();
        await land(holder());
      });
    await (holder()?.change(save) ?? save()).catch(onRefused);
  };

  return {
    async removeCard({ id }, step) {
      const remove = (list?: RowBatches) => {
        below.delete(id);
        if (!list) return;
        const { rowCount } = list.store.getState();
        list.remove(id);
        if (rowCount !== null) list.store.setState({ rowCount: rowCount - 1 });
        onCounted?.();
      };
      await change(id, { leaves: true }, () => step(id), remove);
    },

    async togglePin(row) {
      const { id } = row;
      const held = listWith(id);
      const { pinned_at: shown } = unsaved.shown((held && cardIn(held, id)) ?? row);
      const pinned_at = shown ? null : now().toISOString();
      const pin = async (list?: RowBatches) => {
        const card = list && cardIn(list, id);
        if (card) list.replace({ ...card, pinned_at });
        const fresh = await readCard(id);
        if (!fresh) return;
        if (list) place(list, fresh);
        else onPinnedElsewhere(fresh);
      };
      const send = () => requests[pinned_at ? 'pin' : 'unpin'](id);
      await change(id, { pinned_at }, send, pin);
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
