import { defineFeature } from '../../kit/feature';
import { tableRights, tellOfPermissions } from './table-rights';
import { tableListRoute, tableRoutes } from './table-routes';

export default defineFeature({
  routes: [...tableRights.routes, ...tableRoutes, tableListRoute],
  start(site) {
    const { services, tables } = site;
    services.projectThings.offer(tableRights.thingsOfProjects('資料表'));

    // People who have a table open are told at once when they leave its project or get other roles there.
    const tell = (projectId: string) =>
      tables.customTables.where({ projectId }).forEach(({ id }) => tellOfPermissions(site, id));
    tables.projectMembers.onChange(({ row, was }) => {
      if (!row && was) tell(was.projectId);
    });
    tables.projectRoles.onChange(({ row, was }) => {
      if (was && String(row?.personIds) !== String(was.personIds)) tell(was.projectId);
    });
  },
});
