import { haveCardTitlesChanged, titleLooksOf } from '@velmora/core/board/views/title-looks';
import { useEffect } from 'react';
import { useLiveList, type LiveSources } from '../../table-view/live/use-live-page';
import { readQuietly } from '../../table-view/read-quietly';
import { watchViewList } from '../../table-view/watch-view-list';
import type { BoardStores } from '../board-stores';

// The following functions are each called once by the board.

/** Begins a visit. Returns the function that ends it. */
export function startBoard({ lists, rowBox, queryClient, cards, groups }: BoardStores): () => void {
  void readQuietly(lists.ensureLoaded);
  const stops = [rowBox.start(), groups.start()];
  const stopWatch = watchViewList(queryClient, 'board', (views, before) => {
    // When the list is read for the first time, nothing has changed.
    const isRetitled = before.length > 0 && haveCardTitlesChanged(titleLooksOf(before), titleLooksOf(views));
    if (isRetitled) void cards.rereadLoaded();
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

/**
 * Reads again what others have changed. `tableIds` are the tables of the shown views. `onReread` is called when the cards
 * were read again.
 */
export const useLiveBoard = (
  stores: BoardStores,
  sources: LiveSources,
  tableIds: readonly string[],
  onReread: () => void,
): void =>
  useLiveList({ ...stores, rows: stores.cards, readLists: stores.rereadLists }, sources, tableIds, onReread);
