import { useCardDragMarks } from '@velmora/hooks/custom-table/field-editor/use-field-list';
import { CollapsibleCard } from '@velmora/ui/card/collapsible-card';
import type { DragList } from '@velmora/ui/drag/use-drag-list';
import type { ReactNode } from 'react';
import { CardLine } from '../card-line';

/** The position of a card in its list. */
export interface CardPlace {
  /** `position` and `length` include 標題 and 內容. */
  position: number;
  length: number;
  drag: DragList;
}

/**
 * This keeps typing fast in a long list, because the browser checks everything that is painted after each keystroke.
 * Cards far from the view are not painted, but Tab, the browser's search and screen readers still reach them. The
 * focused card is painted last, because the layer of its caret is compared with every later card. The margin leaves
 * room for the mark that shows where a card would be dropped.
 */
const PAINT_CLASS =
  'focus-within:z-1 [contain-intrinsic-size:auto_3.125rem] [content-visibility:auto] [overflow-clip-margin:0.5rem]';

interface SortableCardProps extends CardPlace {
  name: string;
  isHidden: boolean;
  isGripLocked: boolean;
  isOpen: boolean;
  onOpenChange: (open: boolean) => void;
  controls: ReactNode;
  children: ReactNode;
}

/** The frame of every card in the field editor. It can be dragged. */
export function SortableCard({
  position,
  length,
  drag,
  name,
  isHidden,
  isGripLocked,
  isOpen,
  onOpenChange,
  controls,
  children,
}: SortableCardProps) {
  const { dragging, markedAbove, markedAfter } = useCardDragMarks(drag.store, position, length);

  return (
    <CollapsibleCard
      role="group"
      aria-label={name}
      tabIndex={-1}
      data-test="field-card"
      className={PAINT_CLASS}
      foldable
      foldLabel={isOpen ? '收合設定' : '展開設定'}
      open={isOpen}
      onOpenChange={onOpenChange}
      hidden={isHidden}
      dragging={dragging}
      dropTarget={markedAbove}
      dropAfter={markedAfter}
      onDragOver={(event) => drag.over(event, position)}
      onDrop={drag.drop}
      header={
        <CardLine isGripLocked={isGripLocked} onDragStart={(event) => drag.start(event, position)}>
          {controls}
        </CardLine>
      }
    >
      {children}
    </CollapsibleCard>
  );
}
