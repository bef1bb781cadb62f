import type { ChromeTabSession } from './chrome-tab-session';
import type { PageHoldups } from './page-holdups';

/**
 * The resource types that can ask for a password without leaving the page: requests of scripts, and frames. Pictures
 * are left out because there are too many.
 */
const ASKING = ['XHR', 'Fetch', 'Document'];

export interface PausedRequest {
  readonly frameId: string;
  readonly resourceType: string;
  readonly request: { readonly method: string };
}

/**
 * Chrome only reports its window for a name and a password to a client that handles such requests. So during an act
 * or a load, the requests pass through here, and each is answered as Chrome would have done by itself, unless
 * `drops` returns true for it. Returns the function that ends this.
 */
export function followSignInWindows(
  { onOwn, inSession }: Pick<ChromeTabSession, 'onOwn' | 'inSession'>,
  holdups: Pick<PageHoldups, 'asksForSignIn'>,
  drops: (request: PausedRequest) => boolean = () => false,
): () => Promise<void> {
  const unsubscribes = [
    onOwn<PausedRequest & { requestId: string }>('Fetch.requestPaused', ({ requestId, ...request }) => {
      if (drops(request)) void inSession('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
      else void inSession('Fetch.continueRequest', { requestId });
    }),
    onOwn<{ requestId: string; request: { url: string } }>('Fetch.authRequired', ({ requestId, request }) => {
      holdups.asksForSignIn(request.url);
      void inSession('Fetch.continueWithAuth', { requestId, authChallengeResponse: { response: 'Default' } });
    }),
  ];
  void inSession('Fetch.enable', {
    handleAuthRequests: true,
    patterns: ASKING.map((resourceType) => ({ resourceType })),
  });

  return async () => {
    // Requests that are still held back then continue. A tab that was closed meanwhile responds at once.
    await inSession('Fetch.disable');
    for (const unsubscribe of unsubscribes) unsubscribe();
  };
}
