import { useLayoutEffect, useRef, type ComponentProps, type FocusEvent } from 'react';
import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';

type ButtonFocus = Pick<ComponentProps<'button'>, 'disabled' | 'onFocus' | 'onBlur'>;

/**
 * The browser takes the focus from a button that is disabled, as 儲存 is while its request is out. This gives it
 * back once the button is on again, unless the person has gone on to something else.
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
