import { registerLayer } from '@velmora/core/web/keyboard/page-keys';
import { useLayoutEffect, type RefObject } from 'react';

/** While the element is open, key presses do not reach the page and the dialogs below it. */
export function useLayer(card: RefObject<Element | null>, isOpen = true, isPartOfPage = false): void {
  // A layout effect, because listeners inside the element subscribe in a normal effect, and it must be the top layer by
  // then.
  useLayoutEffect(() => {
    if (isOpen) return registerLayer(() => card.current, isPartOfPage);
  }, [card, isOpen, isPartOfPage]);
}
