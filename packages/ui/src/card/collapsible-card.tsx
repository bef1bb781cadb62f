import { cn } from '@velmora/core/look/cn';
import { Collapsible } from 'radix-ui';
import type { ComponentProps, ReactNode } from 'react';
import { Icon } from '../button/icon';
import { IconButton } from '../button/icon-button';
import { DropMarker, type DropMarkerProps } from '../drag/drop-marker';

const CARD_BASE = 'relative rounded-xl bg-surface-4 inset-ring shadow-sm transition-shadow duration-150';
const CARD_DRAGGING = 'bg-surface-3/40 inset-ring-2 inset-ring-primary';
/** Without a fill, and not faded: the buttons on the card of a hidden thing must stay readable. */
const CARD_HIDDEN = 'bg-transparent inset-ring-line shadow-none';
const CARD_OPEN = 'inset-ring-primary';
const CARD_CLOSED = 'inset-ring-line';

const HEADER = 'flex flex-wrap items-center gap-2 px-3 py-2';
/** A pixel narrower than the card, whose ring is drawn inside its edge. */
const DRAWER = 'mx-px mb-px space-y-4 rounded-b-xl border-t border-line bg-surface-3/50 p-3';

export interface CollapsibleCardProps extends Omit<ComponentProps<'div'>, 'hidden'> {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  hidden?: boolean;
  dragging?: boolean;
  /** A drop would land before this card. */
  dropTarget?: boolean;
  /** A drop would land after this card. */
  dropAfter?: boolean;
  dropAxis?: DropMarkerProps['axis'];
  foldable?: boolean;
  foldLabel?: string;
  foldHook?: string;
  header?: ReactNode;
}

/** A foldable card of a list that is sorted by dragging. A shut drawer stays in the page, so its boxes keep their values. */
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
  foldHook,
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
            <IconButton label={foldLabel} data-test={foldHook}>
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
