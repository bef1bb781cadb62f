import type { ActionMenuRow } from '@velmora/core/form/action-menu-row';
import { registerMenu } from '@velmora/core/web/keyboard/page-keys';
import { DropdownMenu } from 'radix-ui';
import type { ReactNode } from 'react';
import { Tooltip } from '../tooltip/tooltip';
import { windowPadding } from '../window-padding';
import { ACTION_MENU_BOX_CLASS, ACTION_MENU_SEPARATOR_CLASS } from './action-menu-look';
import { ActionMenuRows } from './action-menu-rows';
import { RETURNS_TO_TEXT } from './return-focus';

export interface ActionMenuProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  trigger: ReactNode;
  triggerLabel: string;
  triggerClassName?: string;
  triggerTestId?: string;
  /** Whether the trigger shows its label as text, and so needs no tooltip. */
  labelShown?: boolean;
  rows: readonly ActionMenuRow[];
  /** Shown last, below a separator. */
  footer?: ReactNode;
}

/** A small button that opens a menu with actions. */
export function ActionMenu({
  open,
  onOpenChange,
  trigger,
  triggerLabel,
  triggerClassName,
  triggerTestId,
  labelShown = false,
  rows,
  footer,
}: ActionMenuProps) {
  return (
    <DropdownMenu.Root open={open} onOpenChange={onOpenChange}>
      <Tooltip content={open || labelShown ? null : triggerLabel}>
        <DropdownMenu.Trigger
          className={triggerClassName}
          aria-label={triggerLabel}
          data-test={triggerTestId}
        >
          {trigger}
        </DropdownMenu.Trigger>
      </Tooltip>
      <DropdownMenu.Portal>
        <DropdownMenu.Content
          ref={registerMenu}
          align="end"
          sideOffset={4}
          collisionPadding={windowPadding()}
          className={ACTION_MENU_BOX_CLASS}
          {...RETURNS_TO_TEXT}
        >
          <ActionMenuRows rows={rows} />
          {footer && (
            <>
              <DropdownMenu.Separator className={ACTION_MENU_SEPARATOR_CLASS} />
              {/* This is a disabled item, because screen readers skip other text in a menu. */}
              <DropdownMenu.Item disabled>{footer}</DropdownMenu.Item>
            </>
          )}
        </DropdownMenu.Content>
      </DropdownMenu.Portal>
    </DropdownMenu.Root>
  );
}
