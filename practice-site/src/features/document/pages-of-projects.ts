import type { ProjectThings } from '../../shared/permission/project-things';
import { pageRights } from './page-rights';
import { settleSubtree } from './tree/subtree';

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
      settleSubtree(site, id);
    }
  },
});

/** A tree has one owner, so it is counted and handed over by its first page. */
export const pagesOfProjects: ProjectThings = {
  ...things,
  ownedBy: (site, projectId, personId) =>
    things.ownedBy(site, projectId, personId).filter((id) => !site.tables.document_pages.get(id)!.parent_id),
};
