import { createOneReadAtATime } from '@velmora/core/async/one-read-at-a-time';
import type { HttpClient } from '@velmora/core/http/http-client';
import { type ReactNode, useContext, useMemo } from 'react';
import { HttpClientContext, useHttpClient } from '../../http/http-client-context';
import { PageServicesContext } from '../../page/page-services-context';

/**
 * The device only knows from its Sync Token in which projects the person is, and what they may see there. So each
 * change that is made inside this component requests a new token. The documents in all windows are then updated.
 */
export function AccessRenewalScope({ children }: { children: ReactNode }) {
  const http = useHttpClient();
  const page = useContext(PageServicesContext);
  const renewing = useMemo(() => {
    const renewals = createOneReadAtATime(async () => {
      try {
        await (await page?.workspaceStore())?.renewAccess();
      } catch (error) {
        console.warn('[settings] the access was not renewed:', error);
      }
    });
    return renewingAfterWrites(http, renewals.ask);
  }, [http, page]);
  return <HttpClientContext value={renewing}>{children}</HttpClientContext>;
}

function renewingAfterWrites(http: HttpClient, renew: () => void): HttpClient {
  // Also done after a failure, because the site may have made the change although its response was lost.
  const followed = <Answer,>(request: Promise<Answer>, method = 'GET') =>
    method === 'GET' ? request : request.finally(renew);
  return {
    ...http,
    send: (path, options) => followed(http.send(path, options), options?.method),
    json: (path, options) => followed(http.json(path, options), options?.method),
  };
}
