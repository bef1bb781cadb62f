import { DropdownMenu as Kit } from 'radix-ui';
import type { ComponentProps } from 'react';

export interface DropdownMenuItemProps extends Omit<ComponentProps<typeof Kit.Item>, 'onSelect'> {
  onSelect?: () => void;
}

/** An item of a `DropdownMenu`. It acts when it is pressed, and never takes the focus. */
export function DropdownMenuItem({ disabled = false, onSelect, ...rest }: DropdownMenuItemProps) {
  return (
    <Kit.Item
      {...rest}
      disabled={disabled}
      tabIndex={undefined}
      onMouseDown={(event) => {
        rest.onMouseDown?.(event);
        event.preventDefault();
        if (event.button === 0 && !disabled) onSelect?.();
      }}
      // Radix would choose the item again at the click that follows, and close the menu.
      onSelect={(event) => event.preventDefault()}
      // Radix would move the focus to the item.
      onPointerMove={(event) => {
        rest.onPointerMove?.(event);
        event.preventDefault();
      }}
    />
  );
}
