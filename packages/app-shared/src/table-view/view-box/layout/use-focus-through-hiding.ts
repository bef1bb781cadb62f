import { useLayoutEffect, useRef } from 'react';

/** The button 隱藏 is replaced by 顯示 when it is pressed, and the other way round. The new button gets the focus. */
export function useFocusThroughHiding(hidden: boolean) {
  const ref = useRef<HTMLDivElement>(null);
  const wasPressed = useRef(false);
  useLayoutEffect(() => {
    if (!wasPressed.current) return;
    wasPressed.current = false;
    const word = hidden ? 'show' : 'hide';
    ref.current
      ?.querySelector<HTMLElement>(`[data-test=field-layout-${word}]`)
      ?.focus({ preventScroll: true });
  }, [hidden]);
  return {
    ref,
    press(change: () => void) {
      wasPressed.current = true;
      change();
    },
  };
}
