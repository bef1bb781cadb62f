import type { HttpClient } from '@velmora/core/http/http-client';
import type { TokenSource } from '@velmora/core/sign-in/token-source';
import type { DocumentStoreOverWorkspace } from '../document/local-document-store';

/** Web push, for clients that support it. */
export interface PagePush {
  registerOnEachSignIn(tokens: TokenSource): void | Promise<void>;
  registerNow(): void | Promise<void>;
}

/** What a client sets once for its page, before anything is drawn. */
export interface PageParts {
  tokens: TokenSource;
  http: HttpClient;
  /** Without "/" at its end. Empty for a page that the site itself serves. */
  siteAddress: string;
  siteOrigin: string;
  fetch: typeof fetch;
  /** Left out by clients without documents. */
  documentStore?(): DocumentStoreOverWorkspace | Promise<DocumentStoreOverWorkspace>;
  /** Opens an address of the program, for example when the person clicks an alert. */
  openAddress(address: string): void;
  bringToFront(): void;
  /** Whether this page shows alerts now. Without this function, every page does. */
  alertsHere?(): boolean;
  /** Called when this page has begun to watch for new messages. */
  messagesWatched?(): void;
  push?(): PagePush;
}

export function createPageParts() {
  let configured: PageParts | null = null;

  return {
    configure(given: PageParts) {
      configured = given;
    },

    parts(): PageParts {
      if (!configured)
        throw new Error(
          'The page Chat Background is not configured: the client configures it before the shell mounts.',
        );
      return configured;
    },

    alertsHere: () => configured?.alertsHere?.() ?? true,
  };
}
