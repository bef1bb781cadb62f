import { cn } from '@velmora/core/look/cn';
import { stopImeEscape } from '@velmora/core/web/keyboard/escape-key';
import { listenToPageKeys, registerMenu } from '@velmora/core/web/keyboard/page-keys';
import { DropdownMenu as Kit } from 'radix-ui';
import { useCallback, useEffect, useId, useState, type ComponentProps } from 'react';
import { windowPadding } from '../window-padding';
import { MENU_BOX_CLASS } from './dropdown-menu-look';
import { preventFocusMove, refuseFocus, sendFocusBack } from './leave-focus';
import { MenuAnchor } from './menu-anchor';
import type { MenuReference } from './menu-reference';

export interface DropdownMenuProps extends Omit<ComponentProps<'div'>, 'title' | 'ref' | 'dir'> {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  reference?: MenuReference;
  side?: 'top' | 'right' | 'bottom' | 'left';
  align?: 'start' | 'center' | 'end';
  /** A heading that is also the name of the menu. */
  title?: string;
  /** Selectors of elements that can be pressed without closing the menu, because they open and close it themselves. */
  inside?: readonly string[];
  'data-test'?: string;
}

/** A menu that never takes the focus, so that the caret stays in the editor while it is open. */
export function DropdownMenu({
  open,
  onOpenChange,
  reference,
  side,
  align,
  title,
  inside = [],
  className,
  children,
  ...rest
}: DropdownMenuProps) {
  const titleId = useId();
  // Radix's menu handles every key of the page, even while it is closed. So it is unmounted once it has faded out.
  const [isDrawn, setIsDrawn] = useState(open);
  if (open && !isDrawn) setIsDrawn(true);
  const attachBox = useCallback((box: HTMLElement | null) => {
    const close = registerMenu(refuseFocus(box));
    return () => {
      close?.();
      setIsDrawn(false);
    };
  }, []);

  useEffect(() => {
    if (!open) return;
    return listenToPageKeys('keydown', stopImeEscape, { within: 'everywhere', capture: true });
  }, [open]);

  if (!isDrawn) return null;
  return (
    <Kit.Root open={open} onOpenChange={onOpenChange} modal={false}>
      <MenuAnchor reference={reference} />
      <Kit.Portal>
        <Kit.Content
          {...rest}
          ref={attachBox}
          side={side}
          align={align}
          collisionPadding={windowPadding()}
          tabIndex={-1}
          aria-labelledby={title === undefined ? rest['aria-labelledby'] : titleId}
          className={cn(MENU_BOX_CLASS, className)}
          onMouseDown={preventFocusMove}
          onFocus={sendFocusBack}
          onFocusOutside={(event) => event.preventDefault()}
          onCloseAutoFocus={(event) => event.preventDefault()}
          onPointerDownOutside={(event) => {
            if (isInside(event.target, inside)) event.preventDefault();
          }}
        >
          {title !== undefined && (
            <Kit.Label id={titleId} className="px-3 py-1 text-xs text-muted">
              {title}
            </Kit.Label>
          )}
          {children}
        </Kit.Content>
      </Kit.Portal>
    </Kit.Root>
  );
}

function isInside(target: EventTarget | null, selectors: readonly string[]): boolean {
  return target instanceof Element && selectors.some((selector) => target.closest(selector));
}
