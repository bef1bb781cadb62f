import { guardWaitingWrites } from '@velmora/core/web/leave/guard-waiting-writes';
import { createHttpClient, type HttpClient } from '@velmora/core/http/http-client';
import type { FileUpload } from '@velmora/core/platform/platform-interfaces';
import type { TokenSource } from '@velmora/core/sign-in/token-source';
import { systemTimers } from '@velmora/core/time/timers';
import { createRowsConnectivity } from '@velmora/core/web/platform/rows-connectivity';
import { createSiteProbe } from '@velmora/core/web/platform/site-probe';
import { createSiteReach, type SiteReach } from '@velmora/core/web/platform/site-reach';
import { createWebConnectivity } from '@velmora/core/web/platform/web-connectivity';
import { createWebLocks } from '@velmora/core/web/web-locks';
import { createPageKeptHttp, type PageKeptHttp } from '@velmora/sync/web/page-kept-http';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { startDesktopSignIn } from '../sign-in/start-desktop-sign-in';
import { createClientFetch } from './client-fetch';
import { downloadPageOf } from './client-name';
import { endWhenRefused } from './end-when-refused';
import type { RefusalScreens } from './refusal-screens';

/** The functions with which the page sends requests to the site. */
export interface SiteRequests {
  fetch: typeof fetch;
  /** `publicSiteAddress` is the address at which people open the site, if the site has told one. */
  fileUploadFor(publicSiteAddress: string | null): FileUpload;
  tokens: TokenSource;
  connectivity: SiteReach;
  http: HttpClient;
  keptViewsFor: PageKeptHttp['keptViewsFor'];
}

export interface SiteRequestsParts {
  siteAddress: string;
  build: number;
  bridge: Pick<VelmoraDesktop, 'client' | 'tokenVault'>;
  screens: Pick<RefusalScreens, 'showUpdateRequired' | 'updateRequired' | 'showVerifyPhone'>;
}

/** Settles when the stored sign-in was read. */
export async function startSiteRequests(parts: SiteRequestsParts): Promise<SiteRequests> {
  const { siteAddress, build, bridge, screens } = parts;
  const { platform } = bridge.client;
  let answers = 0;
  let siteAnswered = () => {};
  const pageFetch: typeof fetch = async (...request) => {
    const response = await fetch(...request);
    if (response.ok && response.url.startsWith(siteAddress)) {
      answers += 1;
      siteAnswered();
    }
    return response;
  };
  const clientFetch = createClientFetch({
    fetch: pageFetch,
    siteAddress,
    platform,
    build,
    onUpdateRequired: screens.showUpdateRequired,
    onPhoneVerifyRequired: () => void screens.showVerifyPhone(),
  });

  const tokens = await startDesktopSignIn({
    siteAddress,
    vault: bridge.tokenVault,
    fetch: clientFetch,
    now: () => systemTimers.now(),
  });
  const device = createWebConnectivity();
  const siteHttp = createHttpClient({
    baseUrl: siteAddress,
    tokens: endWhenRefused(tokens),
    fetch: clientFetch,
    connection: device,
    locks: createWebLocks(),
  });
  const reach = createSiteReach({
    connectivity: device,
    // Uses the plain `fetch`, because a site that refuses this build can still be reached.
    probe: createSiteProbe({ fetch: pageFetch, siteAddress, http: siteHttp, answers: () => answers }),
  });
  siteAnswered = reach.siteAnswered;
  const connectivity = { ...reach, forRows: createRowsConnectivity(reach) };
  const { http, keptViewsFor } = createPageKeptHttp({ http: guardWaitingWrites(siteHttp), connectivity });

  return {
    fetch: clientFetch,
    fileUploadFor: (publicSiteAddress) => ({
      async send(...upload) {
        // Loaded when needed, because no first screen uploads files.
        const { createClientFileUpload } = await import('./client-file-upload');
        const fileUpload = createClientFileUpload({
          siteAddresses: [siteAddress, publicSiteAddress ?? siteAddress],
          updateUrl: downloadPageOf(siteAddress),
          platform,
          build,
          onUpdateRequired: screens.showUpdateRequired,
          buildRefusal: screens.updateRequired,
        });
        return fileUpload.send(...upload);
      },
    }),
    tokens,
    connectivity,
    http,
    keptViewsFor,
  };
}
