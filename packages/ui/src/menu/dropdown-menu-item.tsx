import { DropdownMenu as Kit } from 'radix-ui';
import type { ComponentProps } from 'react';

export interface DropdownMenuItemProps extends Omit<ComponentProps<typeof Kit.Item>, 'onSelect'> {
  onSelect?: () => void;
}

/** A row of a Dropdown Menu. It acts on the press, once, and never takes the focus. */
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
      // The kit would choose the row again on the click that follows, and shut the menu.
      onSelect={(event) => event.preventDefault()}
      // The kit would move the focus onto the row.
      onPointerMove={(event) => {
        rest.onPointerMove?.(event);
        event.preventDefault();
      }}
    />
  );
}
