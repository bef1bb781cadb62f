/*
 * Joins the routes of the views with those of their rights, and at the start offers each kind of
 * view to `projectThings`.
 */
import { VIEW_WORDS } from '@velmora/core/table-view/view-kind-words';
import { defineFeature } from '../../kit/feature';
import { VIEW_RIGHTS } from './view-rights';
import { columnsRoute, viewRoutes } from './view-routes';

export default defineFeature({
  routes: [...Object.values(VIEW_RIGHTS).flatMap(({ routes }) => routes), ...viewRoutes, columnsRoute],
  start: ({ services }) =>
    services.projectThings.offer(
      ...(['board', 'calendar', 'dataset'] as const).map((kind) =>
        VIEW_RIGHTS[kind].thingsOfProjects(VIEW_WORDS[kind], {
          // A view stores no project, so that of its table counts.
          idsIn: (site, projectId) =>
            site.tables.tableViews
              .where({ kind })
              .filter(({ tableId }) => site.tables.customTables.get(tableId)?.projectId === projectId)
              .map(({ id }) => id),
        }),
      ),
    ),
});
