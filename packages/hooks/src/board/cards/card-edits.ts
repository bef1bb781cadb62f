import { cardPlaceAmong, type CardOrder } from '@velmora/core/board/cards/card-order';
import { withCardMembers } from '@velmora/core/board/cards/drawn-cards';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { RowPatch } from '@velmora/core/custom-data/row/row-patch';
import { siteNow } from '@velmora/core/time/site-time';
import type { PageRows } from '../../custom-data/rows-list/page-rows';
import { rowIn, type RowBatches } from '../../custom-data/rows-list/row-batches';
import type { UnsavedRows } from '../../custom-data/unsaved-rows/unsaved-rows';
import type { BoardCardRequests } from './card-requests';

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

/** Changes single cards without reading their list again. The lists change when the site has saved the change. */
export interface CardEdits {
  /** Removes the card from the screen at once, and restores it if the site refuses. Never rejects. */
  removeCard(row: CustomDataRow, step: (rowId: string) => Promise<void>): Promise<void>;
  togglePin(row: CustomDataRow): Promise<void>;
  /** Updates a card with the response to a save. */
  applySave(saved: CustomDataRow): void;
}

export function createCardEdits(
  { requests, unsaved, order, onCardRead, onRefused, now = siteNow }: CardEditsParts,
  { source, rereadLoaded }: Pick<PageRows, 'source' | 'rereadLoaded'>,
): CardEdits {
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

  const place = (list: RowBatches, fresh: CustomDataRow) => {
    list.replace(withCardMembers(rowIn(list, fresh.id), fresh));
    const { rows, tail } = list.store.getState();
    const comesBefore = order();
    // The card stays where it is if only the site can sort the cards.
    if (!comesBefore) return;
    const card = rowIn(list, fresh.id) ?? fresh;
    const others = rows.filter(({ id }) => id !== fresh.id);
    // A list that is being read from the start removes the card itself if it belongs below the loaded ones.
    const at = cardPlaceAmong(others, card, comesBefore, tail === 'ended' || tail === 'waiting');
    // A card that belongs below the loaded ones appears when further cards are read.
    if (at === null) list.remove(fresh.id, false);
    else list.store.setState({ rows: others.toSpliced(at, 0, card) });
  };

  /** Shows and sends a change of a card, and then lets `land` update its list. */
  const change = async (
    rowId: string,
    patch: RowPatch,
    send: () => Promise<void>,
    land: (list?: RowBatches) => unknown,
  ) => {
    const changed = source();
    const listNow = () => source().listWith(rowId);
    const save = () =>
      unsaved.save(rowId, patch, async () => {
        await send();
        await land(listNow());
      });
    await (listNow()?.change(save) ?? save()).catch(onRefused);
    // The cards may have been grouped meanwhile, and read before the site had saved the change.
    if (source() !== changed) void rereadLoaded();
  };

  return {
    async removeCard({ id }, step) {
      const remove = (list?: RowBatches) => {
        if (list) source().remove(id);
        else void rereadLoaded();
      };
      await change(id, { leaves: true }, () => step(id), remove);
    },

    async togglePin(row) {
      const { id } = row;
      const held = source().listWith(id);
      const { pinned_at: shown } = unsaved.shown((held && rowIn(held, id)) ?? row);
      const pinned_at = shown ? null : now().toISOString();
      const pin = async (list?: RowBatches) => {
        const card = list && rowIn(list, id);
        if (card) list.replace({ ...card, pinned_at });
        const fresh = await readCard(id);
        if (!fresh) return;
        if (list) place(list, fresh);
        else void rereadLoaded();
      };
      const send = () => requests[pinned_at ? 'pin' : 'unpin'](id);
      await change(id, { pinned_at }, send, pin);
    },

    applySave(saved) {
      const list = source().listWith(saved.id);
      const held = list && rowIn(list, saved.id);
      // The response to a save contains the old pin of the row, so the current one is kept.
      source().replace(held ? withCardMembers(held, { ...saved, pinned_at: held.pinned_at }) : saved);
    },
  };
}
