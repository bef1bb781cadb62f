import { pageChannelName } from '@velmora/core/document/page-channel';
import { defineFeature } from '../../kit/feature';
import { createUpdateIds } from '../../shared/live-body/define-live-body';
import type { ProjectThings } from '../../shared/permission/project-things';
import { bodyRoutes } from './body/body-routes';
import { pageHistory } from './page-history';
import { mayReadPage, pageRights } from './page-rights';
import { createPages, type Pages } from './page-service';
import { pageSharing } from './page-sharing';
import { documentSeed } from './seed/document-seed';
import { documentStreams } from './streams';
import { updateInheritedColumns } from './tree/subtree';
import { treeRoutes } from './tree/tree-routes';
import { writeOrder } from './write-order';

declare module '../../kit/feature' {
  interface SiteServices {
    pages: Pages;
  }
}

const things = pageRights.thingsOfProjects('文件', {
  idsIn: ({ tables }, projectId) =>
    tables.document_pages.where({ project_id: projectId }).map(({ id }) => id),
  giveRest(site, { ownerId, projectId }, heirId) {
    const { document_pages: pages } = site.tables;
    // The person is not asked about pages in 已刪除, so they are handed over here. Otherwise, they would still sync to the
    // device of the person who has left the project.
    for (const { id, parent_id } of pages.where({ owner_id: ownerId, project_id: projectId })) {
      if (parent_id) continue;
      pages.patch(id, { owner_id: heirId });
      updateInheritedColumns(site, id);
    }
  },
});

/** A tree has one owner, so it is counted and handed over by its first page. */
const pagesOfProjects: ProjectThings = {
  ...things,
  ownedBy: (site, projectId, personId) =>
    things.ownedBy(site, projectId, personId).filter((id) => !site.tables.document_pages.get(id)!.parent_id),
};

export default defineFeature({
  routes: [...pageRights.routes, ...pageHistory.routes, ...pageSharing.routes, ...treeRoutes, ...bodyRoutes],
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
