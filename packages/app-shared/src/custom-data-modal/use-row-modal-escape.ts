/*
 * Listens for keys within the card and turns a free Escape into a close.
 */
import { isFreeEscape } from '@velmora/core/web/keyboard/escape-key';
import { fireFocusedChange } from '@velmora/core/web/keyboard/fire-focused-change';
import { usePageKeys } from '@velmora/hooks/shared/use-page-keys';
import type { RefObject } from 'react';

/** Escape closes the dialog, unless something else is open above it. */
export function useRowModalEscape(card: RefObject<HTMLElement | null>, close: () => unknown): void {
  usePageKeys(
    (event) => {
      if (!isFreeEscape(event)) return;
      event.preventDefault();
      // This must come before the close, while the focused element is still in the dialog.
      fireFocusedChange();
      close();
    },
    { within: () => card.current },
  );
}
