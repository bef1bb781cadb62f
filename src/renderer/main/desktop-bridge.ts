import type { VelmoraDesktop } from '../../shared/velmora-desktop';

/** Returns the bridge to the program's main process, which the bridge script has added to the page. */
export function readDesktopBridge(page: { velmoraDesktop?: VelmoraDesktop } = window): VelmoraDesktop {
  if (!page.velmoraDesktop) throw new Error('The page was not opened by the Desktop App.');
  return page.velmoraDesktop;
}

declare global {
  interface Window {
    velmoraDesktop?: VelmoraDesktop;
  }
}
