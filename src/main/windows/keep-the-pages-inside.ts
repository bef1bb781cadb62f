import { isOwnAddress } from '../app-origin';
import type { ShellPage } from '../desktop-shell/desktop-shell';
import type { OpenOutside } from '../open-outside';

/**
 * Makes a window show only the program's own pages, because any other page could use the bridge. Pages cannot open
 * windows by themselves. If a Ctrl-click or a middle click opens one of the program's own addresses, `openWindow` is
 * called with it.
 */
export function keepThePagesInside(
  page: ShellPage,
  openOutside: OpenOutside,
  openWindow: (address: string) => void = () => {},
): void {
  page.onLeaving((address, prevent) => {
    if (isOwnAddress(address)) return;
    prevent();
    openOutside(address);
  });
  page.onNewWindowAsked((address) => (isOwnAddress(address) ? openWindow : openOutside)(address));
}
