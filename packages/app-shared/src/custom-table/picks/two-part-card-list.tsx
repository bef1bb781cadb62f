import { cn } from '@velmora/core/look/cn';
import { plainLayout, type CardListLayout } from '@velmora/core/custom-table/field-layout/card-list-layout';
import { useDragList } from '@velmora/ui/drag/use-drag-list';
import type { ComponentProps, ReactNode } from 'react';
import { TwoPartCard } from './two-part-card';
import { TwoPartDivider } from './two-part-divider';
import type { ListedCard, ListItem } from './two-part-item';

export interface TwoPartCardListProps<Card extends ListedCard> extends Omit<
  ComponentProps<'div'>,
  'children'
> {
  /** The shown cards, the divider and the hidden cards, in this order. */
  items: readonly ListItem<Card>[];
  canDrag: (key: string) => boolean;
  layout?: CardListLayout<ListItem<Card>>;
  /**
   * `from` is the index of an item, and `to` that of a gap between items. Both include the divider. The list always
   * shows its `items`, so a move that the owner ignores changes nothing.
   */
  onMove: (from: number, to: number) => void;
  renderControls: (card: Card) => ReactNode;
  /** The prefix of the `data-test` values `{testPrefix}-card`, `-divider` and `-empty`. */
  testPrefix?: string;
  /** The prefix of the `data-test` values within each card: `{hooks}-line` and `-grip`. */
  hooks?: string;
}

/**
 * A list of shown cards and, under a divider, of hidden cards. Dragging a card across the divider hides or shows it.
 */
export function TwoPartCardList<Card extends ListedCard>({
  items,
  canDrag,
  layout = PLAIN,
  onMove,
  renderControls,
  testPrefix,
  hooks,
  className,
  ...rest
}: TwoPartCardListProps<Card>) {
  const drag = useDragList(
    { onDrop: onMove },
    items.map(({ key }) => key),
  );
  const hook = (word: string) => testPrefix && `${testPrefix}-${word}`;
  const hasHidden = items.at(-1)?.kind === 'card';

  return (
    <div
      {...rest}
      className={cn(layout.listClass, className)}
      {...(layout.takesDropsInGaps && {
        onDragOver: drag.overGap,
        onDrop: drag.drop,
      })}
    >
      {items.map((item, position) => {
        const place = { position, length: items.length, drag, layout };
        return item.kind === 'divider' ? (
          <TwoPartDivider key={item.key} item={item} {...place} hook={hook('divider')} />
        ) : (
          <TwoPartCard
            key={item.key}
            card={item}
            canDrag={canDrag(item.key)}
            controls={renderControls(item)}
            {...place}
            hook={hook('card')}
            lineHook={hooks}
          />
        );
      })}
      {!hasHidden && (
        <p
          data-test={hook('empty')}
          onDragOver={(event) => drag.overEnd(event, items.length)}
          onDrop={drag.drop}
          className={cn('py-2 text-muted', layout.spanOf(null))}
        >
          沒有隱藏的欄位。
        </p>
      )}
    </div>
  );
}

const PLAIN = plainLayout();
