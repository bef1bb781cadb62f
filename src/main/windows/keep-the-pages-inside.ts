import { isOwnAddress } from '../app-origin';
import type { ShellPage } from '../desktop-shell/desktop-shell';
import type { OpenOutside } from '../open-outside';

/** A window shows the program's own pages alone: any other page would run with the bridge. */
export function keepThePagesInside(page: ShellPage, openOutside: OpenOutside): void {
  page.onLeaving((address, prevent) => {
    if (isOwnAddress(address)) return;
    prevent();
    openOutside(address);
  });
  page.onNewWindowAsked(openOutside);
}
