import type { ChromeTabSession } from './chrome-tab-session';
import type { PageHoldups } from './page-holdups';

/** What can ask for a password without leaving the page: its scripts and its frames. Pictures would be too many. */
const ASKING = ['XHR', 'Fetch', 'Document'];

/**
 * Chrome tells of its window for a name and a password only to whoever handles such requests. So for the length of an act or a load
 * they pass through here, and Chrome does with each what it would have done. Returns the function that ends this.
 */
export function hearSignInWindows(
  { onOwn, inSession }: Pick<ChromeTabSession, 'onOwn' | 'inSession'>,
  holdups: Pick<PageHoldups, 'asksForSignIn'>,
): () => Promise<void> {
  const unsubscribes = [
    onOwn<{ requestId: string }>('Fetch.requestPaused', ({ requestId }) => {
      void inSession('Fetch.continueRequest', { requestId });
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
    // Whatever still waits then goes on by itself. A tab that was closed meanwhile responds at once.
    await inSession('Fetch.disable');
    for (const unsubscribe of unsubscribes) unsubscribe();
  };
}
