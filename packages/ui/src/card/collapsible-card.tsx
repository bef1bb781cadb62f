import { cn } from '@velmora/core/look/cn';
import { Collapsible } from 'radix-ui';
import type { ComponentProps, ReactNode } from 'react';
import { Icon } from '../button/icon';
import { IconButton } from '../button/icon-button';
import { DropMarker, type DropMarkerProps } from '../drag/drop-marker';

const CARD_BASE = 'relative rounded-xl bg-surface-4 inset-ring shadow-sm transition-shadow duration-150';
const CARD_DRAGGING = 'bg-surface-3/40 inset-ring-2 inset-ring-primary';
/** The card is neither filled nor faded, because the buttons on the card of a hidden item must be readable. */
const CARD_HIDDEN = 'bg-transparent inset-ring-line shadow-none';
const CARD_OPEN = 'inset-ring-primary';
const CARD_CLOSED = 'inset-ring-line';

const HEADER = 'flex flex-wrap items-center gap-2 px-3 py-2';
/** This is a pixel narrower than the card on each side, because the card's outline is drawn inside of its edge. */
const DRAWER = 'mx-px mb-px space-y-4 rounded-b-xl border-t border-line bg-surface-3/50 p-3';

export interface CollapsibleCardProps extends Omit<ComponentProps<'div'>, 'hidden'> {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  hidden?: boolean;
  dragging?: boolean;
  /** True if the dragged item would be dropped before this card. */
  dropTarget?: boolean;
  /** True if the dragged item would be dropped after this card. */
  dropAfter?: boolean;
  dropAxis?: DropMarkerProps['axis'];
  foldable?: boolean;
  foldLabel?: string;
  foldTestId?: string;
  header?: ReactNode;
}

/**
 * A foldable card in a list that can be sorted by dragging. Folded content stays mounted, so that its inputs keep their
 * text.
 */
export function CollapsibleCard({
  open,
  onOpenChange,
  hidden = false,
  dragging = false,
  dropTarget = false,
  dropAfter = false,
  dropAxis = 'y',
  foldable = false,
  foldLabel,
  foldTestId,
  header,
  className,
  children,
  ...rest
}: CollapsibleCardProps) {
  return (
    <Collapsible.Root
      {...rest}
      open={open}
      onOpenChange={onOpenChange}
      className={cn(CARD_BASE, lookOf({ dragging, hidden, open }), className)}
    >
      {dropTarget && <DropMarker axis={dropAxis} side="before" />}
      {dropAfter && <DropMarker axis={dropAxis} side="after" />}
      <div className={HEADER}>
        {header}
        {foldable && (
          <Collapsible.Trigger asChild>
            <IconButton label={foldLabel} data-test={foldTestId}>
              <Icon name="chevronDown" className={cn('transition-transform', !open && '-rotate-90')} />
            </IconButton>
          </Collapsible.Trigger>
        )}
      </div>
      {foldable && (
        <Collapsible.Content forceMount hidden={!open} data-test="card-body" className={DRAWER}>
          {children}
        </Collapsible.Content>
      )}
    </Collapsible.Root>
  );
}

function lookOf({ dragging, hidden, open }: { dragging: boolean; hidden: boolean; open: boolean }): string {
  if (dragging) return CARD_DRAGGING;
  if (hidden) return CARD_HIDDEN;
  return open ? CARD_OPEN : CARD_CLOSED;
}
