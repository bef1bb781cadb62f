import { isFreeEscape } from '@velmora/core/web/keyboard/escape-capture';
import { fireFocusedChange } from '@velmora/core/web/keyboard/fire-focused-change';
import { usePageKeys } from '@velmora/hooks/shared/use-page-keys';
import type { RefObject } from 'react';

/** Escape closes the box, unless something lies over it. */
export function useRowModalEscape(card: RefObject<HTMLElement | null>, close: () => void): void {
  usePageKeys(
    (event) => {
      if (!isFreeEscape(event)) return;
      event.preventDefault();
      // A second press closes the box although something is not saved. A key that is held down does not ask for that.
      if (event.repeat) return;
      fireFocusedChange();
      close();
    },
    { within: () => card.current },
  );
}
