/*
 * Decides what fills the main area of the board: a grid, columns by group, or the message of a
 * failed read. BoardCardsArea turns the frame state and the stores into one set of props and hands
 * it to FlatCards or GroupedCards. Those two subscribe to the rows or groups themselves, so the
 * area does not draw again for each change of a row.
 */
import { RowFilterEmpty } from '@velmora/app-shared/custom-table/row-filter/row-filter-empty';
import { RowsBox } from '@velmora/app-shared/table-view/rows-box';
import type { BoardFrameState } from '@velmora/core/board/board-frame-state';
import { BOARD_GRID_WORDS } from '@velmora/core/board/cards/card-words';
import { failedRead, READING, loadedRead } from '@velmora/core/async/read';
import { useAutoHeight, usePreviewContent } from '@velmora/hooks/board/browse-mode-store';
import { useBoardGrouped, useBoardOrder } from '@velmora/hooks/board/use-board';
import { useRowGroups } from '@velmora/hooks/custom-data/rows-list/drawn-groups';
import { useShownGroups, useShownRows } from '@velmora/hooks/custom-data/unsaved-rows/use-shown-rows';
import type { ViewRowFilters } from '@velmora/hooks/custom-table/row-filter/use-view-row-filters';
import { useTableListTables } from '@velmora/hooks/custom-table/use-table-list';
import { usePickedRowState, useShownRowState } from '@velmora/hooks/table-view/row-state-store';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { useBoard } from '../board-context';
import { GroupColumns } from '../columns/group-columns';
import { BoardGrid, type BoardGridProps } from '../grid/board-grid';

interface BoardCardsAreaProps {
  frame: BoardFrameState;
  offline: boolean;
  rowFilter: Pick<ViewRowFilters, 'canClear' | 'clearAll'>;
}

/** The only scrolling part of the main area. It shows the cards, or the message that replaces them. */
export function BoardCardsArea({ frame, offline, rowFilter }: BoardCardsAreaProps) {
  const { stores } = useBoard();
  const { shownViews, loading, readFailed, filterLeftNothing } = frame;
  const isGrouped = useBoardGrouped(stores);
  // Selects a boolean, so the area draws again only when the list becomes empty or stops being
  // empty.
  const holdsNoCards = useStore(stores.cards.store, ({ rows }) => rows.length === 0);
  // Serves only the question whether the filter can be cleared. The cards get shownState instead,
  // which can lag behind it.
  const pickedState = usePickedRowState(stores.rowState);
  // The Row State of the visible cards, while those of another one are still being read.
  const shownState = useShownRowState(stores.rowState);
  const previewContent = usePreviewContent(stores.browseMode);
  const autoHeight = useAutoHeight(stores.browseMode);
  // Loading comes before a failure, so a retry in progress shows as reading even if readFailed is
  // still set. The memo keeps the object the same between renders, because it is a prop of
  // memoized components.
  const read = useMemo(() => {
    if (loading) return READING;
    return readFailed === null ? loadedRead(null) : failedRead(readFailed, () => void stores.cards.retry());
  }, [loading, readFailed, stores]);
  // If it is undefined, the columns show their own message for an empty board. Offline, the filter
  // cannot be cleared from here.
  const empty = filterLeftNothing ? (
    <RowFilterEmpty canClear={!offline && rowFilter.canClear(pickedState)} onClear={rowFilter.clearAll} />
  ) : undefined;

  // The object is new on each render, but it is spread into props, so only its values need to stay
  // the same. That is why browseMode has a memo. Some values come from hooks, so this must run on
  // each render and cannot move behind a condition.
  const cards = {
    view: shownState,
    views: shownViews,
    tables: useTableListTables(stores.tableList),
    browseMode: useMemo(() => ({ previewContent, autoHeight }), [previewContent, autoHeight]),
    read,
    empty,
    onOpen: stores.rowBox.open,
    actions: useCardActions(),
    offline,
  };

  // After a failed read, cards that are already in the store stay below the message. Only a
  // failure with an empty store leaves the message alone.
  return (
    <RowsBox
      shownList={stores.shownList}
      inUse={stores.inUse}
      data-test="board-scroll-box"
      className="flex min-h-0 flex-1 flex-col overflow-auto overscroll-contain px-4 pt-4 pb-6"
    >
      <ReadFailed
        read={read}
        againWords={BOARD_GRID_WORDS.retry}
        data-test="board-read-failed"
        className="justify-center pb-4"
      />
      {(read.state !== 'failed' || !holdsNoCards) &&
        (isGrouped ? <GroupedCards {...cards} newRow={frame} /> : <FlatCards {...cards} />)}
    </RowsBox>
  );
}

/**
 * Leaves out what depends on how the cards are read. FlatCards adds those props from the cards
 * store.
 */
type SharedCardsProps = Omit<BoardGridProps, 'rows' | 'tail' | 'onMore' | 'onRetry'>;

function FlatCards(props: SharedCardsProps) {
  const { cards, unsaved } = useBoard().stores;
  const stored = useStore(cards.store, (state) => state.rows);
  // The stored rows are combined with the unsaved store before drawing, so the grid does not get
  // them straight from the cards store.
  const rows = useShownRows(unsaved, stored);
  const tail = useStore(cards.store, (state) => state.tail);
  return <BoardGrid {...props} rows={rows} tail={tail} onMore={cards.readNext} onRetry={cards.retry} />;
}

interface GroupedCardsProps extends SharedCardsProps {
  /**
   * Part of the frame state. It is not the newRow store that GroupedCards takes from the stores.
   */
  newRow: Pick<BoardFrameState, 'mayAddNote' | 'viewsForNewRows'>;
}

function GroupedCards({ newRow: { mayAddNote, viewsForNewRows }, ...props }: GroupedCardsProps) {
  const { stores } = useBoard();
  const { groups, groupMoves, newRow, unsaved } = stores;
  const { grouping, groupField } = useBoardOrder(stores);
  // The field may be missing here, hence the optional id. The hook still has to run, so the check
  // for the field comes later.
  const drawn = useShownGroups(unsaved, useRowGroups(groups), groupField?.id);
  // Undefined if no note may be added, and then the columns offer no button. The memo spares the
  // memoized columns a new object on each render. The start action is read without subscribing to
  // the store.
  const newCard = useMemo(
    () => (mayAddNote ? { viewsForNewRows, start: newRow.getState().start } : undefined),
    [mayAddNote, viewsForNewRows, newRow],
  );
  // Without a field there is nothing to build columns from. This return stays below the hooks,
  // whose order must not change between renders.
  if (!groupField) return null;
  return (
    <GroupColumns
      {...props}
      groups={drawn}
      grouping={grouping}
      field={groupField}
      onMore={groups.more}
      moves={groupMoves}
      newCard={newCard}
    />
  );
}

/**
 * Returns the actions of the cards. If the card's row is open in a dialog, archiving it, restoring it from the archive
 * or moving it to the trash closes that first.
 */
function useCardActions() {
  const { cards, rowBox } = useBoard().stores;
  // Merged once and then kept, so the cards get the same object on each render. The spread order
  // matters: an action in rowBox.remove replaces the one of the same name in cards.actions.
  const [actions] = useState(() => ({ ...cards.actions, ...rowBox.remove }));
  return actions;
}
