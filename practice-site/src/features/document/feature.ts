import { defineFeature } from '../../kit/feature';
import { bodyRoutes } from './body/body-routes';
import { importRoutes } from './body/import-routes';
import { channelOfPage, createUpdateIds } from './body/stored-body';
import { pageHistory } from './page-history';
import { mayReadPage, pageRights } from './page-rights';
import { createPages, type Pages } from './page-service';
import { pageSharing } from './page-sharing';
import { documentSeed } from './seed/document-seed';
import { documentStreams } from './streams';
import { treeRoutes } from './tree/tree-routes';
import { writeOrder } from './write-order';

declare module '../../kit/feature' {
  interface SiteRows {
    /** By a page's id: until when one window alone may land the body that was written outside the editor. */
    pageSeedClaims: { id: string; lapsesAt: number };
  }
  interface SiteSeeds {
    document: true;
  }
  interface SiteServices {
    pages: Pages;
    nextUpdateId: () => string;
  }
}

export default defineFeature({
  routes: [
    ...pageRights.routes,
    ...pageHistory.routes,
    ...pageSharing.routes,
    ...treeRoutes,
    ...bodyRoutes,
    ...importRoutes,
  ],
  streams: documentStreams,
  channels: [
    {
      name: channelOfPage(':pageId'),
      isPresence: true,
      admits: (person, { pageId }, site) => mayReadPage(site, person.id, pageId),
    },
  ],
  seeds: { document: documentSeed },
  services: { pages: createPages, nextUpdateId: createUpdateIds },
  start: (site) => site.services.agent.addOrder(writeOrder),
});
