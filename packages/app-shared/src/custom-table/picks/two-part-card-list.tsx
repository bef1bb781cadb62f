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
  /** In drawing order: the shown cards, the divider, the hidden cards. */
  items: readonly ListItem<Card>[];
  canDrag: (key: string) => boolean;
  layout?: CardListLayout<ListItem<Card>>;
  /**
   * `from` counts the items and `to` the gaps between them, the divider included. The list shows what it is handed
   * next, so a move that its owner refuses changes nothing.
   */
  onMove: (from: number, to: number) => void;
  renderControls: (card: Card) => ReactNode;
  /** `data-test` words: `{testPrefix}-card`, `-divider` and `-empty`. */
  testPrefix?: string;
  /** `data-test` words within each card: `{hooks}-line` and `-grip`. */
  hooks?: string;
}

/** Cards that are shown and, under a divider, cards that are hidden. One is hidden or shown by dragging it across. */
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
    { onDrop: (_, from, to) => onMove(from, to) },
    items.map(({ key }) => key),
  );
  const hook = (word: string) => testPrefix && `${testPrefix}-${word}`;
  const hasHidden = items.at(-1)?.kind === 'card';

  return (
    <div
      {...rest}
      className={cn(layout.listClass, className)}
      {...(layout.takesDropsInGaps && {
        onDragOver: (event) => drag.overGap(event, null),
        onDrop: (event) => drag.drop(event, null),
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
          onDragOver={(event) => drag.overEnd(event, null, items.length)}
          onDrop={(event) => drag.drop(event, null)}
          className={cn('py-2 text-muted', layout.spanOf(null))}
        >
          沒有隱藏的欄位。
        </p>
      )}
    </div>
  );
}

const PLAIN = plainLayout();
