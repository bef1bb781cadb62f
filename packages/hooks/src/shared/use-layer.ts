import { openLayer } from '@velmora/core/web/keyboard/page-keys';
import { useLayoutEffect, type RefObject } from 'react';

/** While it is open, keys that are meant for the page or for older dialogs do not reach them. */
export function useLayer(card: RefObject<Element | null>, isOpen = true): void {
  // A listener inside the card subscribes in its own effect, and by then the card must be on top.
  useLayoutEffect(() => {
    if (isOpen) return openLayer(() => card.current);
  }, [card, isOpen]);
}
