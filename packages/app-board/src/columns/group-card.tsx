import type { BrowseMode } from '@velmora/core/board/cards/browse-mode';
import { cardDrawsBody } from '@velmora/core/board/cards/card-words';
import type { DrawnCard } from '@velmora/core/board/cards/drawn-cards';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { CardStep } from '@velmora/core/custom-data/row/row-steps';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import type { BoardView } from '@velmora/core/table-view/table-view';
import type { DragHold } from '@velmora/ui/drag/drag-hold';
import { useDragSource } from '@velmora/ui/drag/use-drag-source';
import { memo } from 'react';
import { BoardCard } from '../grid/board-card';
import { farWordsOf } from '../grid/far-words';
import type { CardRoom } from '../grid/near/use-near-cards';

/** A card on its way between columns. Whoever takes it reads the row as it is then. */
export interface DraggedCard {
  rowId: string;
  /** The column that it left. */
  fromToken: string;
}

interface GroupCardProps extends CardRoom {
  card: DrawnCard;
  /** The card's column. */
  token: string;
  hold: DragHold<DraggedCard>;
  isMovable: boolean;
  view: RowState;
  browseMode: BrowseMode;
  watchCard: (card: HTMLElement | null) => (() => void) | undefined;
  onOpen: (row: CustomDataRow, view: BoardView) => void;
  onStep: (step: CardStep, row: CustomDataRow) => void;
}

/** A card of a column, which can be dragged into another one. */
export const GroupCard = memo(function GroupCard(props: GroupCardProps) {
  const { card, token, hold, isMovable, view, browseMode, isFar, height, watchCard, onOpen, onStep } = props;
  const { key, row, title, color, view: boardView } = card;
  const drag = useDragSource({
    hold,
    payload: { rowId: row.id, fromToken: token },
    disabled: !isMovable,
  });
  return (
    <BoardCard
      {...drag}
      ref={isFar ? undefined : watchCard}
      data-card={key}
      data-group-card={row.id}
      row={row}
      view={view}
      title={title}
      viewName={boardView.name}
      color={color}
      browseMode={browseMode}
      showsBody={row.shows_body}
      farWords={isFar ? farWordsOf(card, cardDrawsBody(browseMode, row.shows_body)) : null}
      style={isFar && browseMode.autoHeight ? { height } : undefined}
      className="shrink-0"
      onOpen={() => onOpen(row, boardView)}
      onStep={(step) => onStep(step, row)}
    />
  );
});
