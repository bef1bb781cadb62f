import { holdValue } from '@velmora/hooks/shared/hold-value';
import { focusLeaves } from '@velmora/ui/focus-leaves';
import { startTransition, useEffect, useState, type FocusEvent, type PointerEvent } from 'react';

/** Returns whether the pointer or the focus is in an element, or in a list that was opened by one of its controls. */
export function useAttention() {
  const [isHovered, setIsHovered] = useState(false);
  const [hasFocus, setHasFocus] = useState(false);
  const [lastOver] = useState(() => holdValue<Event | null>(null));

  // If an open list closes under the pointer, the element gets no `pointerleave`. So the next `pointerover` outside of
  // the element and its lists ends the hover.
  useEffect(() => {
    if (!isHovered) return;
    const onOver = (event: Event) => {
      if (event !== lastOver.read()) setIsHovered(false);
    };
    window.addEventListener('pointerover', onOver);
    return () => window.removeEventListener('pointerover', onOver);
  }, [isHovered, lastOver]);

  // React also sends events from portals.
  const listeners = {
    onPointerOver({ nativeEvent }: PointerEvent) {
      lastOver.set(nativeEvent);
      setIsHovered(true);
    },
    onPointerLeave: () => setIsHovered(false),
    onFocus: () => setHasFocus(true),
    onBlur(event: FocusEvent) {
      // Buttons that are shown for the focus must not disappear while the focus moves to one of them.
      if (!focusLeaves(event.currentTarget, event)) return;
      // The change is rendered only after the focus has moved. If the focused button disappeared during the move, the
      // focus would go to the dialog itself.
      startTransition(() => setHasFocus(false));
    },
  };
  return { isHovered, hasFocus, listeners };
}

export type AttentionListeners = ReturnType<typeof useAttention>['listeners'];
