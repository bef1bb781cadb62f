import { cn } from '@velmora/core/look/cn';
import type { IconName } from '@velmora/core/look/icons';
import { usePopoverFocus, type PopoverFocus } from '@velmora/hooks/shared/popover-focus';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { PopoverPanel } from '@velmora/ui/menu/popover-panel';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useState, type ComponentProps, type ReactNode } from 'react';

interface BarMenuProps extends BarMenuWords {
  /** The menu comes back as it was once the button is on again. */
  disabled?: boolean;
  /** The width of the menu. */
  className: string;
  /** The menu's own element takes `focus`. */
  children: (focus: PopoverFocus) => ReactNode;
}

interface BarMenuWords {
  icon: IconName;
  label: string;
  tip: string;
  /** The badge, which 0 leaves out. */
  count: number;
  /**
   * Shows the icon alone on a bar of medium width already, not only on a very narrow one. Only a bar that is a
   * container knows its own width.
   */
  canDropWords?: boolean;
}

/** A button on the bar of a page of views, and the menu of controls under it. */
export function BarMenu({ disabled = false, className, children, ...words }: BarMenuProps) {
  const [isOpen, setIsOpen] = useState(false);
  const focus = usePopoverFocus();
  const isShown = isOpen && !disabled;
  return (
    <PopoverPanel
      open={isShown}
      onOpenChange={setIsOpen}
      align="end"
      sideOffset={4}
      onOpenAutoFocus={focus.onOpenAutoFocus}
      className={cn('max-h-[min(70vh,var(--radix-popper-available-height))]', className)}
      trigger={<BarMenuButton {...words} disabled={disabled} tip={isShown ? '' : words.tip} />}
    >
      {children(focus)}
    </PopoverPanel>
  );
}

function BarMenuButton({
  icon,
  label,
  tip,
  count,
  canDropWords = false,
  ...rest
}: BarMenuWords & ComponentProps<'button'>) {
  return (
    <Tooltip content={tip}>
      <Button {...rest} variant="outline" size="toolbar">
        <Icon name={icon} className="text-muted" />
        <span className={canDropWords ? '@max-xl:sr-only' : '@max-md:sr-only'}>{label}</span>
        {count > 0 && <CountBadge count={count} />}
        <Icon name="chevronDown" className="text-muted @max-xl:hidden" />
      </Button>
    </Tooltip>
  );
}

/** How much a menu, or a tab of it, has set. It is no part of the name. */
export const CountBadge = ({ count }: { count: number }) => (
  <span
    aria-hidden
    data-test="count-badge"
    className="inline-flex h-4.5 min-w-4.5 shrink-0 items-center justify-center rounded-full bg-primary px-1 text-xs/none text-white"
  >
    {count}
  </span>
);
