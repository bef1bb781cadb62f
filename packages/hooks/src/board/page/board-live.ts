import { haveCardTitlesChanged, titleLooksOf } from '@velmora/core/board/views/title-looks';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import type { TableChangeMarkSource } from '@velmora/sync/custom-table/table-change-mark';
import { useEffect } from 'react';
import { useOnChange } from '../../shared/use-on-change';
import { useTableChannels } from '../../table-view/live/table-channels';
import { useListReread, type PageReread } from '../../table-view/live/use-live-reread';
import { readQuietly } from '../../table-view/read-quietly';
import { watchViewList } from '../../table-view/watch-view-list';
import type { BoardStores } from '../board-stores';

// The following functions are each called once by the board. `tableIds` are the tables of the shown views. `onReread`
// is called when the cards were read again.

/** Begins a visit. Returns the function that ends it. */
export function startBoard({ lists, rowBox, queryClient, cards, groups }: BoardStores): () => void {
  void readQuietly(lists.ensureLoaded);
  const stops = [rowBox.start(), groups.start()];
  const stopWatch = watchViewList(queryClient, 'board', (views, before) => {
    // When the list is read for the first time, nothing has changed.
    const isRetitled = before.length > 0 && haveCardTitlesChanged(titleLooksOf(before), titleLooksOf(views));
    if (isRetitled) void cards.rereadHeld();
  });
  return () => {
    for (const stop of stops) stop();
    stopWatch();
    lists.leave();
  };
}

/** Reads the cards when the address was applied. If that has selected views, the cards were already read. */
export function useFirstCards({ cards }: Pick<BoardStores, 'cards'>, settling: boolean): void {
  useEffect(() => {
    if (!settling) cards.ensureRead();
  }, [cards, settling]);
}

/** Updates the page after imports, Bulk Changes and changed permissions. An open row stays open. */
export function useBoardTableChannels(
  stores: BoardStores,
  socket: Pick<CollabSocket, 'join' | 'leave'> | null,
  tableIds: readonly string[],
  onReread: () => void,
  live: PageReread,
): void {
  const rereadCards = async () => {
    if ((await stores.cards.rereadHeld()) === 'answered') onReread();
  };
  useTableChannels(tableIds, socket, {
    onRejoined: live.listsChanged,
    onImportFinished(succeeded) {
      if (succeeded) void rereadCards();
    },
    onBulkChangeFinished: () => void rereadCards(),
    onPermissionsChanged: live.accessChanged,
  });
}

/** Reads again what others have changed, without scrolling. */
export function useBoardLiveReread(
  stores: BoardStores,
  source: TableChangeMarkSource | null,
  tableIds: readonly string[],
  onReread: () => void,
): PageReread {
  const page = { ...stores, readLists: stores.rereadLists, rereadHeld: stores.cards.rereadHeld };
  return useListReread(page, source, tableIds, onReread);
}

/**
 * Reads everything again when the connection returns. Offline, cards cannot be grouped, so grouped ones are read as one
 * list.
 */
export function useBoardBackOnline(
  { cards }: Pick<BoardStores, 'cards'>,
  online: boolean,
  { accessChanged }: PageReread,
): void {
  useOnChange(online, (isOnline) => (isOnline ? accessChanged() : cards.followSource()));
}
