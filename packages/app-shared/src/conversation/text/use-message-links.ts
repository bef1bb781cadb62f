import { REFUSED_ADDRESS } from '@velmora/core/markdown/safe-link-address';
import { useLinkOpening } from '@velmora/hooks/platform/platform-context';
import type { MouseEvent } from 'react';

const MIDDLE_BUTTON = 1;

/** The handlers for an element that contains a message's HTML. They open links the way the client does. */
export function useMessageLinks() {
  const linkOpening = useLinkOpening();

  const open = (event: MouseEvent) => {
    const link = event.target instanceof Element ? event.target.closest('a[href]') : null;
    if (!link || !event.currentTarget.contains(link)) return;
    event.preventDefault();
    // The `href` property would resolve a path against the page, so the attribute is read.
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
