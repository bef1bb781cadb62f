import { useLayoutEffect, useRef, type ComponentProps, type FocusEvent } from 'react';
import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';

type ButtonFocus = Pick<ComponentProps<'button'>, 'disabled' | 'onFocus' | 'onBlur'>;

/**
 * A button loses the focus when it is disabled, like 儲存 during its request. This returns the focus once the button is
 * enabled, unless the person has focused something else.
 */
export function useFocusWhileOff({ disabled = false, onFocus, onBlur }: ButtonFocus) {
  const focused = useRef<HTMLButtonElement | null>(null);

  useLayoutEffect(() => {
    const button = focused.current;
    if (disabled || !button || document.activeElement === button) return;
    if (focusIsHeld()) focused.current = null;
    else button.focus({ preventScroll: true });
  }, [disabled]);

  return {
    onFocus(event: FocusEvent<HTMLButtonElement>) {
      focused.current = event.currentTarget;
      onFocus?.(event);
    },
    onBlur(event: FocusEvent<HTMLButtonElement>) {
      if (!event.currentTarget.disabled) focused.current = null;
      onBlur?.(event);
    },
  };
}
