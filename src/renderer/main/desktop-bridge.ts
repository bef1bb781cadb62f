import type { VelmoraDesktop } from '../../shared/velmora-desktop';

/** The program's main process, as the bridge script put it on the page. */
export function readDesktopBridge(page: { velmoraDesktop?: VelmoraDesktop } = window): VelmoraDesktop {
  if (!page.velmoraDesktop) throw new Error('The page was not opened by the Desktop App.');
  return page.velmoraDesktop;
}

declare global {
  interface Window {
    velmoraDesktop?: VelmoraDesktop;
  }
}
