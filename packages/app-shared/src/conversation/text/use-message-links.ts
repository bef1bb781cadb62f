import { REFUSED_ADDRESS } from '@velmora/core/markdown/safe-link-address';
import { useLinkOpening } from '@velmora/hooks/platform/platform-context';
import type { MouseEvent } from 'react';

const MIDDLE_BUTTON = 1;

/** The handlers of an element that holds a message's HTML. They open its links the way the client opens links. */
export function useMessageLinks() {
  const linkOpening = useLinkOpening();

  const open = (event: MouseEvent) => {
    const link = event.target instanceof Element ? event.target.closest('a[href]') : null;
    if (!link || !event.currentTarget.contains(link)) return;
    event.preventDefault();
    // The attribute is read because the `href` property would resolve a path against the page.
    const address = link.getAttribute('href');
    if (address && address !== REFUSED_ADDRESS) void linkOpening.open(address);
  };

  return {
    onClick: (event: MouseEvent) => {
      if (event.button === 0) open(event);
    },
    onAuxClick: (event: MouseEvent) => {
      if (event.button === MIDDLE_BUTTON) open(event);
    },
  };
}
