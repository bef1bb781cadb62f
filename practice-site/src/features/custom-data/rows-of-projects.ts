import type { Site } from '../../kit/site';
import type { ProjectThings } from '../../shared/permission/project-things';
import { rowRights } from './row-rights';

const rowsIn = ({ tables }: Site, projectId: string) =>
  tables.customRows.all().filter(({ tableId }) => tables.customTables.get(tableId)?.projectId === projectId);

/**
 * A member who leaves does not have to hand over rows, since these belong to the work on their table. The member who
 * takes over everything else gets them too.
 */
export const rowsOfProjects: ProjectThings = {
  ...rowRights.thingsOfProjects('資料', {
    idsIn: (site, projectId) => rowsIn(site, projectId).flatMap(({ id, inherits }) => (inherits ? [] : [id])),
    giveRest(site, { ownerId, projectId }, heirId) {
      for (const row of rowsIn(site, projectId))
        if (row.ownerId === ownerId) site.tables.customRows.patch(row.id, { ownerId: heirId });
    },
  }),
  ownedBy: () => [],
};
