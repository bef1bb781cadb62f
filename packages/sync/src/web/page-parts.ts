import type { HttpClient } from '@velmora/core/http/http-client';
import type { TokenSource } from '@velmora/core/sign-in/token-source';
import type { DocumentStoreOverWorkspace } from '../document/local-document-store';

/** Web push of a client that has it. */
export interface PagePush {
  registerOnEachSignIn(tokens: TokenSource): void | Promise<void>;
  registerNow(): void | Promise<void>;
}

/** What a client hands its page once, before anything draws. */
export interface PageParts {
  tokens: TokenSource;
  http: HttpClient;
  /** Without a "/" at its end; empty for a page served by the site itself. */
  siteAddress: string;
  siteOrigin: string;
  fetch: typeof fetch;
  /** A client that offers no pages hands none. */
  documentStore?(): DocumentStoreOverWorkspace | Promise<DocumentStoreOverWorkspace>;
  /** Opens an address of the program when an alert is pressed. */
  openAddress(address: string): void;
  bringToFront(): void;
  /** Whether this page shows alerts now; every page does where no rule is handed. */
  alertsHere?(): boolean;
  /** Told once this page watches for new messages. */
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
