import { haveCardTitlesChanged, titleLooksOf } from '@velmora/core/board/views/title-looks';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import type { TableChangeMarkSource } from '@velmora/sync/custom-table/table-change-mark';
import { useEffect } from 'react';
import { useLatest } from '../../shared/use-latest';
import { useOnChange } from '../../shared/use-on-change';
import { useTableChannels } from '../../table-view/live/table-channels';
import { useLiveReread } from '../../table-view/live/use-live-reread';
import { readQuietly } from '../../table-view/read-quietly';
import { watchViewList } from '../../table-view/view-list-waits';
import type { BoardStores } from '../board-stores';

// Each is called once, by the board's frame. `tableIds` are the tables of the views on screen, and `onReread` hears that
// the cards were read again.

/** Begins a visit. Returns the function that ends it. */
export function startBoard({ lists, rowBox, queryClient, cards }: BoardStores): () => void {
  void readQuietly(lists.ensureLoaded);
  const stopBox = rowBox.start();
  const stopWatch = watchViewList(queryClient, 'board', (views, before) => {
    // The first list says nothing new of the cards.
    const isRetitled = before.length > 0 && haveCardTitlesChanged(titleLooksOf(before), titleLooksOf(views));
    if (isRetitled) void cards.readAgain();
  });
  return () => {
    stopBox();
    stopWatch();
    lists.leave();
  };
}

/** Reads the cards once the address has settled, unless it picked views, which reads them too. */
export function useFirstCards({ cards }: Pick<BoardStores, 'cards'>, settling: boolean): void {
  useEffect(() => {
    if (!settling) cards.ensureRead();
  }, [cards, settling]);
}

/** Reads the tables and the views, and then drops the pick of views that are gone. One list may fail without the other. */
export async function rereadBoardLists({ lists, pick }: Pick<BoardStores, 'lists' | 'pick'>): Promise<void> {
  await readQuietly(lists.reload);
  pick.getState().dropViewsNoLongerListed();
}

/** Hears of imports, of the end of Bulk Changes and of changed rights. The open row box stays as it is. */
export function useBoardTableChannels(
  stores: BoardStores,
  socket: Pick<CollabSocket, 'join' | 'leave'> | null,
  tableIds: readonly string[],
  onReread: () => void,
): void {
  const rereadCards = async () => {
    if (await stores.cards.rereadHeld()) onReread();
  };
  useTableChannels(tableIds, socket, {
    onImportFinished(succeeded) {
      if (succeeded) void rereadCards();
    },
    onBulkChangeFinished: () => void rereadCards(),
    onPermissionsChanged: () =>
      void readQuietly(async () => {
        await rereadBoardLists(stores);
        await rereadCards();
      }),
  });
}

/** Reads again what others changed, without moving the screen. */
export function useBoardLiveReread(
  stores: BoardStores,
  source: TableChangeMarkSource | null,
  tableIds: readonly string[],
  onReread: () => void,
): void {
  const latest = useLatest(onReread);
  const { cards, openBoxes } = stores;
  const steps = {
    openBoxes,
    readLists: () => rereadBoardLists(stores),
    async readRows() {
      if (await cards.rereadHeld()) latest.read()();
    },
  };
  useLiveReread(steps, source, tableIds);
}

/** Back online, everything is read again. Offline no cards are grouped, so grouped ones are read as one list. */
export function useBoardBackOnline(stores: BoardStores, online: boolean): void {
  useOnChange(online, (isOnline) => {
    if (!isOnline) return stores.cards.followCardsSource();
    void readQuietly(async () => {
      await rereadBoardLists(stores);
      await stores.cards.rereadHeld();
    });
  });
}
