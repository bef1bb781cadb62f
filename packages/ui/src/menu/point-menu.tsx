import type { ActionMenuRow } from '@velmora/core/form/action-menu-row';
import { registerMenu } from '@velmora/core/web/keyboard/page-keys';
import { DropdownMenu } from 'radix-ui';
import { useMemo } from 'react';
import { windowPadding } from '../window-padding';
import { ACTION_MENU_BOX_CLASS } from './action-menu-look';
import { ActionMenuRows } from './action-menu-rows';
import { MenuAnchor } from './menu-anchor';
import { referenceAt, type Point } from './menu-reference';
import { noteFocusBefore, RETURNS_TO_TEXT } from './return-focus';

export interface PointMenuProps {
  /** The point in the window at which the menu is open. A new object moves the menu, the same one does not. */
  at: Point | null | undefined;
  onClose: () => void;
  rows: readonly ActionMenuRow[];
}

/** A menu of actions at a point, in place of the browser's own right-click menu. */
export function PointMenu({ at, onClose, rows }: PointMenuProps) {
  const reference = useMemo(() => (at ? referenceAt(at) : undefined), [at]);
  return (
    // The menu is not modal, so that a second right click elsewhere can open it there.
    <DropdownMenu.Root
      open={reference !== undefined}
      onOpenChange={(open) => !open && onClose()}
      modal={false}
    >
      <MenuAnchor reference={reference} />
      <DropdownMenu.Portal>
        <DropdownMenu.Content
          ref={registerMenu}
          align="start"
          collisionPadding={windowPadding()}
          aria-labelledby={undefined}
          className={ACTION_MENU_BOX_CLASS}
          // On macOS and Linux, the menu opens while the button is still down. Radix would choose the item on which it is
          // released.
          onPointerUpCapture={(event) => event.stopPropagation()}
          onFocus={noteFocusBefore}
          onCloseAutoFocus={(event) => {
            RETURNS_TO_TEXT.onCloseAutoFocus(event);
            event.preventDefault();
          }}
        >
          <ActionMenuRows rows={rows} />
        </DropdownMenu.Content>
      </DropdownMenu.Portal>
    </DropdownMenu.Root>
  );
}
