import type { ActionMenuRow } from '@velmora/core/form/action-menu-row';
import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';
import { openList } from '@velmora/core/web/keyboard/page-keys';
import { holdValue } from '@velmora/hooks/shared/hold-value';
import { DropdownMenu } from 'radix-ui';
import { useMemo, useState } from 'react';
import { windowPadding } from '../window-padding';
import { ACTION_MENU_BOX_CLASS } from './action-menu-look';
import { ActionMenuRows } from './action-menu-rows';
import { MenuAnchor } from './menu-anchor';
import { referenceAt, type Point } from './menu-reference';

export interface PointMenuProps {
  /** The point in the window at which the menu is open. A new object moves the menu, the same one does not. */
  at: Point | null | undefined;
  onClose: () => void;
  rows: readonly ActionMenuRow[];
}

/** A menu of actions at a point, in place of the browser's own right-click menu. */
export function PointMenu({ at, onClose, rows }: PointMenuProps) {
  const reference = useMemo(() => (at ? referenceAt(at) : undefined), [at]);
  /** The element that had the focus if the menu was opened with the keyboard. */
  const [before] = useState(() => holdValue<HTMLElement | null>(null));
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
          ref={openList}
          align="start"
          collisionPadding={windowPadding()}
          aria-labelledby={undefined}
          className={ACTION_MENU_BOX_CLASS}
          // On macOS and Linux, the menu opens while the button is still down. Radix would choose the item on which it is
          // released.
          onPointerUpCapture={(event) => event.stopPropagation()}
          onFocus={({ currentTarget, relatedTarget }) => {
            if (relatedTarget instanceof HTMLElement && !currentTarget.contains(relatedTarget)) {
              before.set(relatedTarget);
            }
          }}
          onCloseAutoFocus={(event) => {
            event.preventDefault();
            if (!focusIsHeld()) before.read()?.focus({ preventScroll: true });
            before.set(null);
          }}
        >
          <ActionMenuRows rows={rows} />
        </DropdownMenu.Content>
      </DropdownMenu.Portal>
    </DropdownMenu.Root>
  );
}
