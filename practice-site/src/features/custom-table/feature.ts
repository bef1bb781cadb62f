import { defineFeature } from '../../kit/feature';
import { tableListRoute } from './table-list';
import { tableRights } from './table-rights';
import { tableRoutes } from './table-routes';

export default defineFeature({
  routes: [...tableRights.routes, ...tableRoutes, tableListRoute],
  start: ({ services }) =>
    services.projectThings.offer(
      tableRights.thingsOfProjects('資料表', ({ tables: { customTables } }, projectId) =>
        customTables.where({ projectId }).map(({ id }) => id),
      ),
    ),
});
