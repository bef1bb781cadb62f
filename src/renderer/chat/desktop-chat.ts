import type { HttpClient } from '@velmora/core/http/http-client';
import type { TokenSource } from '@velmora/core/sign-in/token-source';
import type { PageParts } from '@velmora/sync/web/page-parts';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { followWindowFlag } from '../computer-parts/follow-window-flag';

export interface DesktopChatParts {
  tokens: TokenSource;
  http: HttpClient;
  fetch: typeof fetch;
  siteAddress: string;
  window: Pick<VelmoraDesktop['window'], 'bringToFront'>;
  programWindows: VelmoraDesktop['programWindows'];
}

type Move = (address: string) => unknown;

export interface DesktopChat {
  /** What the page's Chat Background is configured with. */
  pageParts: PageParts;
  /** Must be called with the shell's function for navigating inside the program, as soon as there is a shell. */
  followTheRouter(moveInside: Move): void;
}

/** `loadPage` opens an address while there is no shell. */
export function createDesktopChat(parts: DesktopChatParts, loadPage: Move): DesktopChat {
  const { tokens, http, fetch, siteAddress, window, programWindows } = parts;
  let move = loadPage;
  // Each message must cause only one alert, however many windows are open. This window shows them until the main
  // process has responded.
  let alertsHere = true;
  followWindowFlag({
    ask: () => programWindows.isAlerting(),
    onChange: (listener) => programWindows.onAlertingChange(listener),
    follow: (isAlerting) => (alertsHere = isAlerting),
  });

  const bringToFront = () => {
    window.bringToFront().catch((error: unknown) => {
      console.warn('[alerts] the window did not come to the front:', error);
    });
  };

  return {
    pageParts: {
      tokens,
      http,
      siteAddress,
      siteOrigin: new URL(siteAddress).origin,
      fetch,
      documentStore: async () =>
        (await import('@velmora/sync/web/page-local-document-store')).pageLocalDocumentStore,
      openAddress(address) {
        bringToFront();
        move(address);
      },
      bringToFront,
      alertsHere: () => alertsHere,
      messagesWatched() {
        programWindows.watchesMessages().catch((error: unknown) => {
          console.warn('[alerts] this window could not take over the alerts:', error);
        });
      },
    },
    followTheRouter: (moveInside) => void (move = moveInside),
  };
}
