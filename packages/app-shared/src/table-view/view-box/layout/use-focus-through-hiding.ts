import { useLayoutEffect, useRef } from 'react';

/** 隱藏 and 顯示 take each other's place, with the focus of the one that was pressed. */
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
