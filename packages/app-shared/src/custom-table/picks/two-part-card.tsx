/*
 * Shows one card of the two-part list and connects it to the drag state that all items of the list
 * share. A drag starts at the grip in the card's line, while the whole card is a target for drops.
 * The drop marks come back from that shared state through `useDropMarks`, and the layout decides
 * the axis, the span and where the controls go. The card itself moves nothing: a drop is passed to
 * `drag.drop`.
 */
import type { ReactNode } from 'react';
import { cn } from '@velmora/core/look/cn';
import { fieldLabelOf } from '@velmora/core/table-view/picks/pickable-fields';
import { CollapsibleCard } from '@velmora/ui/card/collapsible-card';
import { CardLine } from '../fields/card-line';
import { useDropMarks, type ItemPlace, type ListedCard, type ListItem } from './two-part-item';

export interface TwoPartCardProps<Card extends ListedCard> extends ItemPlace<ListItem<Card>> {
  card: Card;
  canDrag: boolean;
  controls: ReactNode;
  hook?: string;
  lineHook?: string;
}

/**
 * The card has no content to unfold, so it is kept closed and ignores requests to open.
 */
export function TwoPartCard<Card extends ListedCard>({
  card,
  canDrag,
  controls,
  hook,
  lineHook,
  ...place
}: TwoPartCardProps<Card>) {
  // `place` stays whole because `useDropMarks` also needs the `length` of the list.
  const { drag, layout, position } = place;
  const { dragging, before, after } = useDropMarks(place);
  const axis = layout.axisOf(card);
  const name = fieldLabelOf(card);
  // The controls are rendered in exactly one place, either under the name or beside it.
  const isBelow = layout.controlsBelowName(card);

  return (
    <CollapsibleCard
      role="group"
      aria-label={name}
      data-test={hook}
      data-key={card.key}
      open={false}
      onOpenChange={() => {}}
      dragging={dragging}
      dropTarget={before}
      dropAfter={after}
      dropAxis={axis}
      className={layout.spanOf(card)}
      onDragOver={(event) => drag.over(event, position, axis)}
      onDrop={drag.drop}
      header={
        <CardLine
          isGripLocked={!canDrag}
          onDragStart={(event) => drag.start(event, position)}
          under={isBelow ? controls : undefined}
          hook={lineHook}
        >
          <FieldNameText name={name} truncated={layout.truncatesNames} className="flex-1" />
          {!isBelow && controls}
        </CardLine>
      }
    />
  );
}

/**
 * A `truncated` name is cut off on one line, and otherwise a long name wraps, even within a word.
 */
interface FieldNameTextProps {
  name: string;
  struck?: boolean;
  truncated?: boolean;
  className?: string;
}

/** A field name that cannot be edited. */
export const FieldNameText = ({ name, struck = false, truncated = false, className }: FieldNameTextProps) => (
  <span
    className={cn(
      'min-w-0 text-sm',
      truncated ? 'truncate' : 'wrap-anywhere',
      struck && 'text-muted line-through',
      className,
    )}
  >
    {name}
  </span>
);
