import { cn } from '@velmora/core/look/cn';
import { POPUP_MOTION_CLASS } from '@velmora/core/form/popup-look';
import { Popover } from 'radix-ui';
import { useId, type ReactElement, type ReactNode } from 'react';
import { windowPadding } from '../window-padding';
import { RETURNS_TO_TEXT } from './return-focus';

const PANEL_CLASS = cn(
  'z-50 max-h-(--radix-popper-available-height) overflow-y-auto rounded-lg border border-line bg-surface-2 text-sm shadow-lg outline-none',
  POPUP_MOTION_CLASS,
);

export interface PopoverPanelProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** The element that opens the panel, and names it for screen readers. It keeps its own attributes. */
  trigger: ReactElement<{ id?: string }>;
  side?: 'top' | 'right' | 'bottom' | 'left';
  align?: 'start' | 'center' | 'end';
  sideOffset?: number;
  collisionPadding?: number;
  /** Can prevent that the panel gets the focus, or set it elsewhere. */
  onOpenAutoFocus?: (event: Event) => void;
  /** Can prevent that the panel closes when the focus goes elsewhere. */
  onFocusOutside?: (event: Event) => void;
  testId?: string;
  /** The size of the panel. A `max-height` should contain `--radix-popper-available-height` in a `min()`. */
  className?: string;
  children?: ReactNode;
}

/** A panel that is opened by one element, for content that is more than a menu. */
export function PopoverPanel({
  open,
  onOpenChange,
  trigger,
  testId,
  className,
  children,
  ...placement
}: PopoverPanelProps) {
  const ownId = useId();
  const triggerId = trigger.props.id ?? ownId;
  return (
    <Popover.Root open={open} onOpenChange={onOpenChange}>
      <Popover.Trigger asChild id={triggerId}>
        {trigger}
      </Popover.Trigger>
      <Popover.Portal>
        <Popover.Content
          collisionPadding={windowPadding()}
          {...placement}
          aria-labelledby={triggerId}
          data-test={testId}
          className={cn(PANEL_CLASS, className)}
          {...RETURNS_TO_TEXT}
        >
          {children}
        </Popover.Content>
      </Popover.Portal>
    </Popover.Root>
  );
}
