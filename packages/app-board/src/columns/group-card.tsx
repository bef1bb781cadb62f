import { useDragSource } from '@velmora/ui/drag/use-drag-source';
import type { DragState } from '@velmora/ui/drag/drag-state';
import { memo } from 'react';
import { BoardCard, type ListCardProps } from '../grid/board-card';

/** A card that is being dragged between columns. It contains no row, because the row may change during the drag. */
export interface DraggedCard {
  rowId: string;
  /** The column in which the drag started. */
  fromToken: string;
}

interface GroupCardProps extends ListCardProps {
  /** The column of the card. */
  token: string;
  dragState: DragState<DraggedCard>;
  isMovable: boolean;
}

/** A card in a column. It can be dragged into another one. */
export const GroupCard = memo(function GroupCard({ token, dragState, isMovable, ...card }: GroupCardProps) {
  const drag = useDragSource({
    dragState,
    payload: { rowId: card.card.row.id, fromToken: token },
    disabled: !isMovable,
  });
  return <BoardCard {...drag} {...card} data-test="group-card" className="shrink-0" />;
});
