import { DropdownMenu } from 'radix-ui';
import { useCallback } from 'react';
import { anchorAt, anchorKey, type MenuReference } from './menu-reference';

/**
 * The place of a menu that opens from no control of its own: from a point, a caret, a chip. It stands as the
 * menu's trigger, since the menu is placed beside that.
 */
export function MenuAnchor({ reference }: { reference?: MenuReference }) {
  return <Anchor key={anchorKey(reference)} reference={reference} />;
}

function Anchor({ reference }: { reference?: MenuReference }) {
  const attach = useCallback(
    (element: HTMLElement | null) => {
      if (element && reference) anchorAt(element, reference);
    },
    [reference],
  );
  return (
    <DropdownMenu.Trigger
      asChild
      // These attributes would tell a screen reader of a control, and this is none.
      type={undefined}
      aria-haspopup={undefined}
      aria-expanded={undefined}
      aria-controls={undefined}
    >
      <span ref={attach} aria-hidden tabIndex={-1} className="pointer-events-none fixed" />
    </DropdownMenu.Trigger>
  );
}
