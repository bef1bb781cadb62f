import { useLayoutEffect, useRef } from 'react';
import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';

/** A row that is deleted takes the focus with it. The button that gets the returned ref then takes the focus. */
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
