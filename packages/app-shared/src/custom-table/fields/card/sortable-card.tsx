import { useCardDragMarks } from '@velmora/hooks/custom-table/field-editor/use-field-list';
import { CollapsibleCard } from '@velmora/ui/card/collapsible-card';
import type { DragList } from '@velmora/ui/drag/use-drag-list';
import type { ReactNode } from 'react';
import { CardLine } from '../card-line';

/** Where a card stands in its list. */
export interface CardPlace {
  /** Counts all cards of the list, 標題 and 內容 included, as `length` does. */
  position: number;
  length: number;
  drag: DragList;
}

/**
 * Keeps typing fast in a long list: after each key, the browser goes over all that the page paints. So cards far from
 * the view are not painted, though Tab, a search in the page and a screen reader still reach them. The card in use is
 * painted last, since the layer of its caret is compared with every card after it. The margin is for the mark of a
 * drop between two cards.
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

/** The frame of every card in the field editor. */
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
      onDragOver={(event) => drag.over(event, null, position)}
      onDrop={(event) => drag.drop(event, null)}
      header={
        <CardLine
          isGripLocked={isGripLocked}
          onDragStart={(event) => drag.start(event, null, position)}
          onDragEnd={drag.end}
        >
          {controls}
        </CardLine>
      }
    >
      {children}
    </CollapsibleCard>
  );
}
