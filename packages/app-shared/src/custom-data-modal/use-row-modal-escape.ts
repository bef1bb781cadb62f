import { isFreeEscape } from '@velmora/core/web/keyboard/escape-capture';
import { handOutWordsInUse } from '@velmora/core/web/keyboard/hand-out-words';
import { usePageKeys } from '@velmora/hooks/shared/use-page-keys';
import type { RefObject } from 'react';

/** Escape closes the box, unless something lies over it. */
export function useRowModalEscape(card: RefObject<HTMLElement | null>, close: () => void): void {
  usePageKeys(
    (event) => {
      if (!isFreeEscape(event)) return;
      event.preventDefault();
      handOutWordsInUse();
      close();
    },
    { within: () => card.current },
  );
}
