import { isOwnAddress } from '../app-origin';
import type { ShellPage } from '../desktop-shell/desktop-shell';
import type { OpenOutside } from '../open-outside';

/**
 * A window shows the program's own pages alone: any other page would run with the bridge. The page opens no window by
 * itself: `openWindow` is given the program's own address behind a Ctrl-click or a middle click.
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
