import { useDragSource } from '@velmora/ui/drag/use-drag-source';
import type { DragHold } from '@velmora/ui/drag/drag-hold';
import { memo } from 'react';
import { BoardCard } from '../grid/board-card';
import type { CardSettings } from '../grid/card-list';
import type { NearCardProps } from '../grid/near/cards-near-view';

/** A card on its way between columns. Whoever takes it reads the row as it is then. */
export interface DraggedCard {
  rowId: string;
  /** The column that it left. */
  fromToken: string;
}

interface GroupCardProps extends Omit<NearCardProps, 'place'>, CardSettings {
  /** The card's column. */
  token: string;
  hold: DragHold<DraggedCard>;
  isMovable: boolean;
}

/** A card of a column, which can be dragged into another one. */
export const GroupCard = memo(function GroupCard(props: GroupCardProps) {
  const { card, token, hold, isMovable, view, browseMode, watchCard, onOpen, onStep } = props;
  const { key, row, title, color, view: boardView } = card;
  const drag = useDragSource({
    hold,
    payload: { rowId: row.id, fromToken: token },
    disabled: !isMovable,
  });
  return (
    <BoardCard
      {...drag}
      ref={watchCard}
      data-test="group-card"
      data-card={key}
      row={row}
      view={view}
      title={title}
      viewName={boardView.name}
      color={color}
      browseMode={browseMode}
      showsBody={row.shows_body}
      className="shrink-0"
      onOpen={() => onOpen(row, boardView)}
      onStep={onStep && ((step) => onStep(step, row))}
    />
  );
});
