import { holdValue } from '@velmora/hooks/shared/hold-value';
import { focusLeaves } from '@velmora/ui/focus-leaves';
import { startTransition, useEffect, useState, type FocusEvent, type PointerEvent } from 'react';

/** Whether the pointer or the focus is in an element, or in a list that one of its controls has opened elsewhere. */
export function useAttention() {
  const [isHovered, setIsHovered] = useState(false);
  const [hasFocus, setHasFocus] = useState(false);
  const [lastOver] = useState(() => holdValue<Event | null>(null));

  // When a list closes under the pointer, the element hears no `pointerleave`, so the next move elsewhere has to tell.
  useEffect(() => {
    if (!isHovered) return;
    const onOver = (event: Event) => {
      if (event !== lastOver.read()) setIsHovered(false);
    };
    window.addEventListener('pointerover', onOver);
    return () => window.removeEventListener('pointerover', onOver);
  }, [isHovered, lastOver]);

  // React's events also come from what is drawn through a portal.
  const listeners = {
    onPointerOver({ nativeEvent }: PointerEvent) {
      lastOver.take(nativeEvent);
      setIsHovered(true);
    },
    onPointerLeave: () => setIsHovered(false),
    onFocus: () => setHasFocus(true),
    onBlur(event: FocusEvent) {
      // Buttons that are shown for the focus must not vanish while the focus moves to one of them.
      if (!focusLeaves(event.currentTarget, event)) return;
      // Drawn only once the focus has arrived elsewhere. If its button vanished on the way, the dialog's focus scope would
      // take the focus back to the dialog itself.
      startTransition(() => setHasFocus(false));
    },
  };
  return { isHovered, hasFocus, listeners };
}

export type AttentionListeners = ReturnType<typeof useAttention>['listeners'];
