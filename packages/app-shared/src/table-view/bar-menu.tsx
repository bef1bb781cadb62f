import { cn } from '@velmora/core/look/cn';
import type { IconName } from '@velmora/core/look/icons';
import { usePopoverFocus, type PopoverFocus } from '@velmora/hooks/shared/popover-focus';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { PopoverPanel } from '@velmora/ui/menu/popover-panel';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useState, type ComponentProps, type ReactNode } from 'react';

interface BarMenuProps extends BarMenuWords {
  /** While disabled, the menu is closed. It opens again when the button is enabled. */
  disabled?: boolean;
  /** Sets the width of the menu. */
  className: string;
  /** The menu must apply `focus` to its root element. */
  children: (focus: PopoverFocus) => ReactNode;
}

interface BarMenuWords {
  icon: IconName;
  label: string;
  tip: string;
  /** The number on the badge. 0 hides it. */
  count: number;
  /**
   * If true, only the icon is shown even in a toolbar of medium width. The toolbar must be a container for container
   * queries.
   */
  canDropWords?: boolean;
}

/** A button in the toolbar of a page with views, and the menu that it opens. */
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

/** The number of active settings in a menu or tab. It is not part of the button's name. */
export const CountBadge = ({ count }: { count: number }) => (
  <span
    aria-hidden
    data-test="count-badge"
    className="inline-flex h-4.5 min-w-4.5 shrink-0 items-center justify-center rounded-full bg-primary px-1 text-xs/none text-white"
  >
    {count}
  </span>
);
