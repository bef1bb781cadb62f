/*
 * Draws one group of the board as a column: a heading with a count, the cards, what the state of
 * reading calls for, and perhaps a button for a new card. The column is a drop zone and its cards
 * are drag sources, and both work on the one dragState passed in from above. Rows become cards
 * through a reader that the column keeps, and drawCard draws each of them. Reading more, moving
 * and creating are left to the callbacks in the props, which learn through the group's token which
 * column is meant.
 */
import { GroupName } from '@velmora/app-shared/custom-table/row-order/group-name';
import { BOARD_GRID_WORDS } from '@velmora/core/board/cards/card-words';
import { drawnCardsReader, type DrawnCard } from '@velmora/core/board/cards/drawn-cards';
import {
  GROUP_MOVE_WORDS,
  GROUP_NEW_CARD_WORDS,
  groupNewCardOverride,
  mayMoveCard,
  mayStartInGroup,
} from '@velmora/core/board/groups/group-move';
import { cn } from '@velmora/core/look/cn';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { groupNameOf } from '@velmora/core/custom-table/row-grouping/row-group';
import { GROUP_HEADING_WORDS } from '@velmora/core/custom-table/row-order/sort-menu-words';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { BoardView } from '@velmora/core/table-view/table-view';
import type { GroupMoves } from '@velmora/hooks/board/groups/group-moves';
import type { BoardNewRowState } from '@velmora/hooks/board/board-new-row';
import type { DrawnGroup } from '@velmora/hooks/custom-data/rows-list/drawn-groups';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import type { DragState } from '@velmora/ui/drag/drag-state';
import { useDropZone } from '@velmora/ui/drag/use-drop-zone';
import { StatusText } from '@velmora/ui/form/status-text';
import { memo, useCallback, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import type { CardSettings } from '../grid/board-card';
import { LoadingCards } from '../grid/loading-cards';
import { CardsNearView } from '../grid/near/cards-near-view';
import { COLUMN_CLASS } from './column-looks';
import { GroupCard, type DraggedCard } from './group-card';

/** What a column needs to offer a new card. */
export interface ColumnNewCard {
  /** The views in which a row can be created now. */
  viewsForNewRows: readonly BoardView[];
  /**
   * Has the type of the store's own action, so a change of its parameters shows up here as a type
   * error.
   */
  start: BoardNewRowState['start'];
}

interface GroupColumnProps extends CardSettings {
  group: DrawnGroup;
  field: CustomTableField;
  /**
   * The order matters: a new card goes into the first of these views.
   */
  views: readonly BoardView[];
  tables: readonly CustomTable[];
  dragState: DragState<DraggedCard>;
  moves: Pick<GroupMoves, 'accepts' | 'move'>;
  newCard: ColumnNewCard | undefined;
  onMore: (token: string) => void;
}

/**
 * Defined outside the component, so each render passes the same object. The 12 agrees with gap-3
 * on the list, which is 0.75rem or 12px at a root font size of 16px, so change both together.
 */
const ONE_COLUMN = { columnCount: 1, isPacked: false, lineGap: 12 };

/** One Row Group: its name, its cards, and the buttons that read more or add a card. */
export const GroupColumn = memo(function GroupColumn(props: GroupColumnProps) {
  const { group, field, view, views, tables, browseMode, dragState, moves, newCard } = props;
  const { onMore, onOpen, onStep } = props;
  // The token names the group in callbacks and in the drop zone, while key is what mayMoveCard
  // compares the card's row and field with.
  const { key, token, rows, count, tail } = group;
  // React calls drawnCardsReader once as the initializer, so readCards is the function it
  // returned, and the column keeps that one until it unmounts.
  const [readCards] = useState(drawnCardsReader);
  const cards = useMemo(() => readCards(rows, views, tables), [readCards, rows, views, tables]);
  // Selecting only the row id means that other changes in the drag state do not draw the column
  // again. It is undefined while nothing is dragged.
  const draggedId = useStore(dragState.store, ({ payload }) => payload?.rowId);
  // The function changes only with the values listed below, so a change of draggedId alone leaves
  // it the same. A card can be dragged only in the row state 'rows', and only if mayMoveCard
  // allows it for this row, field and group.
  const drawCard = useCallback(
    (card: DrawnCard) => (
      <GroupCard
        key={card.key}
        card={card}
        isMovable={view === 'rows' && mayMoveCard(card.row, field, key)}
        {...{ token, dragState, view, browseMode, onOpen, onStep }}
      />
    ),
    [field, key, token, dragState, view, browseMode, onOpen, onStep],
  );
  // Both callbacks add this column's token to the dragged row id, so moves gets the row and its
  // target. The result of the move is not awaited here.
  const { isOver, refused, handlers } = useDropZone({
    dragState,
    accepts: ({ rowId }) => moves.accepts(rowId, token),
    onDrop: ({ rowId }) => void moves.move(rowId, token),
  });
  // Undefined if no view is shown, which also rules out the button for a new card.
  const boardView = views[0];
  // Holds newCard itself rather than a boolean, so the click handler can call start without
  // another check. It is set only if boardView exists, which is what makes boardView!.id in that
  // handler valid.
  const offersNew =
    newCard && boardView && mayStartInGroup(boardView, newCard.viewsForNewRows, field, token)
      ? newCard
      : null;

  // The heading prefers the group's count to the rows at hand: a count of 12 with 5 rows shows 12,
  // a missing count with 5 rows shows 5, and a count of 0 stays 0. After a failed read, the
  // message and the button appear together, and the button calls the same onMore as for further
  // rows.
  return (
    <section
      {...handlers}
      data-test="group-column"
      data-key={token}
      data-over={isOver}
      title={refused ? GROUP_MOVE_WORDS.notHere : undefined}
      className={cn(COLUMN_CLASS, isOver && 'ring-2 ring-primary ring-inset')}
    >
      <h2 data-test="group-column-title" className="flex min-w-0 items-center gap-2 px-1 pt-1 text-sm">
        <GroupName naming={groupNameOf(field, group)} />
        <span data-test="group-count" className="shrink-0 text-xs font-normal text-muted">
          {count ?? rows.length} 張
        </span>
      </h2>
      {cards.length > 0 && (
        <CardsNearView
          cards={cards}
          browseMode={browseMode}
          flow={ONE_COLUMN}
          className="flex flex-col gap-3"
          usedKey={cards.find(({ row }) => row.id === draggedId)?.key ?? null}
        >
          {drawCard}
        </CardsNearView>
      )}
      {tail === 'reading' && <LoadingCards count={2} test="row-batch-skeleton" />}
      {tail === 'failed' && (
        <StatusText tone="error" role="alert" className="px-1">
          {BOARD_GRID_WORDS.readFailed}
        </StatusText>
      )}
      {(tail === 'more' || tail === 'failed') && (
        <Button variant="link" data-test="group-more" className="self-center" onClick={() => onMore(token)}>
          {GROUP_HEADING_WORDS.more}
        </Button>
      )}
      {offersNew && (
        <Button
          variant="quiet"
          size="toolbar"
          data-test="group-new-card"
          className="self-start"
          onClick={() =>
            offersNew.start({ viewId: boardView!.id, overrides: [groupNewCardOverride(field, token, group)] })
          }
        >
          <Icon name="plus" />
          {GROUP_NEW_CARD_WORDS.add}
        </Button>
      )}
    </section>
  );
});
