import { useLayoutEffect, useRef } from 'react';
import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';

/** Deleting a row removes the focused button. The button with the returned ref then gets the focus. */
export function useFocusAfterRemoval(count: number) {
  const button = useRef<HTMLButtonElement>(null);
  const before = useRef(count);
  useLayoutEffect(() => {
    const wasRemoved = count < before.current;
    before.current = count;
    if (wasRemoved && !focusIsHeld()) button.current?.focus();
  }, [count]);
  return button;
}
