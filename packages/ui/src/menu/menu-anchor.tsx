import { DropdownMenu } from 'radix-ui';
import { useCallback } from 'react';
import { anchorAt, anchorKey, type MenuReference } from './menu-reference';

/**
 * The position of a menu that is not opened by its own button, but at a point, a caret or a chip. It replaces the
 * menu's trigger, because Radix positions the menu beside that.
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
      // These attributes would describe a control to screen readers, but this is none.
      type={undefined}
      aria-haspopup={undefined}
      aria-expanded={undefined}
      aria-controls={undefined}
    >
      <span ref={attach} aria-hidden tabIndex={-1} className="pointer-events-none fixed" />
    </DropdownMenu.Trigger>
  );
}
