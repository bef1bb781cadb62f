import { pageChannelName } from '@velmora/core/document/page-channel';
import { defineFeature } from '../../kit/feature';
import { createUpdateIds } from '../../shared/live-body/define-live-body';
import { bodyRoutes } from './body/body-routes';
import { importRoutes } from './body/import-routes';
import { pageHistory } from './page-history';
import { mayReadPage, pageRights } from './page-rights';
import { createPages, type Pages } from './page-service';
import { pagesOfProjects } from './pages-of-projects';
import { pageSharing } from './page-sharing';
import { documentSeed } from './seed/document-seed';
import { documentStreams } from './streams';
import { treeRoutes } from './tree/tree-routes';
import { writeOrder } from './write-order';

declare module '../../kit/feature' {
  interface SiteServices {
    pages: Pages;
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
      name: pageChannelName(':pageId'),
      isPresence: true,
      admits: (person, { pageId }, site) => mayReadPage(site, person.id, pageId),
    },
  ],
  seeds: { document: documentSeed },
  services: { pages: createPages, nextUpdateId: createUpdateIds },
  start({ services }) {
    services.agent.addOrder(writeOrder);
    services.projectThings.offer(pagesOfProjects);
  },
});
