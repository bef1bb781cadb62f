import type { HttpClient } from '@velmora/core/http/http-client';
import { type ReactNode, useContext, useMemo } from 'react';
import { HttpClientContext, useHttpClient } from '../../http/http-client-context';
import { PageServicesContext } from '../../page/page-services-context';

/**
 * The device learns from the Sync Token alone which projects the person is in and what they may see there. So each write
 * that is made by the parts inside asks for a new token, and the documents of every window follow at once.
 */
export function RenewedReachScope({ children }: { children: ReactNode }) {
  const http = useHttpClient();
  const page = useContext(PageServicesContext);
  const renewing = useMemo(() => {
    const renew = async () => (await page?.workspaceStore())?.renewAccess();
    return renewingAfterWrites(http, () => {
      renew().catch((error: unknown) => console.warn('[settings] the access was not renewed:', error));
    });
  }, [http, page]);
  return <HttpClientContext value={renewing}>{children}</HttpClientContext>;
}

function renewingAfterWrites(http: HttpClient, renew: () => void): HttpClient {
  // Also after a failure: the site may have done what was asked, and only its response was lost.
  const followed = <Answer,>(request: Promise<Answer>, method = 'GET') =>
    method === 'GET' ? request : request.finally(renew);
  return {
    ...http,
    send: (path, options) => followed(http.send(path, options), options?.method),
    json: (path, options) => followed(http.json(path, options), options?.method),
  };
}
