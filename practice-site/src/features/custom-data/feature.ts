/*
 * Gathers the routes, one stream, two channels, the seed, the service and the start step for the
 * rows of custom tables into one feature definition. Requests go to the route groups, while the
 * stream and the channels check here whether a person may reach a table or see a row. At start,
 * imports that were cut off are marked as failed, and the rows are offered to the service that
 * deals with the things of a project.
 */
import { rowChannelName } from '@velmora/core/custom-data/row/row-channel';
import { tableChannelName } from '@velmora/core/custom-table/table/table-channel';
import { defineFeature } from '../../kit/feature';
import type { Site } from '../../kit/site';
import type { ProjectThings } from '../../shared/permission/project-things';
import { reachesTable } from '../custom-table/table-answer';
import { bodyRoutes } from './body-routes';
import { bulkChangeRoute } from './bulk-change';
import { createCustomData, type CustomData } from './custom-data-service';
import { formulaRoutes } from './formula/formula-routes';
import { pickRoutes } from './pick-routes';
import { rowHistory } from './row-history';
import { createRowReader } from './row-reader';
import { rowRights } from './row-rights';
import { rowRoutes } from './row-routes';
import { rowSharing } from './row-sharing';
import { rowsListRoutes } from './rows-list/rows-list-routes';
import { customDataSeed } from './seed/custom-data-seed';
import { failInterruptedImports } from './transfer/run-import';
import { transferRoutes } from './transfer/transfer-routes';

declare module '../../kit/feature' {
  interface SiteServices {
    customData: CustomData;
  }
}

/**
 * A row does not name its project, so its table has to tell. A row whose table is gone matches no
 * project.
 */
const rowsIn = ({ tables }: Site, projectId: string) =>
  tables.customRows.all().filter(({ tableId }) => tables.customTables.get(tableId)?.projectId === projectId);

/**
 * A member who leaves does not have to hand over rows, since these belong to the work on their table. The member who
 * takes over everything else gets them too.
 */
const rowsOfProjects: ProjectThings = {
  ...rowRights.thingsOfProjects('資料', {
    idsIn: (site, projectId) => rowsIn(site, projectId).flatMap(({ id, inherits }) => (inherits ? [] : [id])),
    // Goes over the inheriting rows too, which `idsIn` leaves out, so that no row in the project
    // keeps the leaving member as its owner.
    giveRest(site, { ownerId, projectId }, heirId) {
      for (const row of rowsIn(site, projectId))
        if (row.ownerId === ownerId) site.tables.customRows.patch(row.id, { ownerId: heirId });
    },
  }),
  // Has to follow the spread, or an `ownedBy` from there would replace it.
  ownedBy: () => [],
};

export default defineFeature({
  routes: [
    ...rowRights.routes,
    ...rowHistory.routes,
    ...rowSharing.routes,
    ...rowsListRoutes,
    ...rowRoutes,
    ...bodyRoutes,
    ...pickRoutes,
    ...formulaRoutes,
    ...transferRoutes,
    bulkChangeRoute,
  ],
  streams: {
    table_change_marks: {
      isDefault: true,
      // A mark has the id of its table. If that table no longer exists, there is no reach to
      // check, and each person gets the mark.
      rows: (site, personId) => ({
        custom_table_change_marks: site.tables.custom_table_change_marks
          .all()
          .filter(({ id }) => !site.tables.customTables.get(id) || reachesTable(site, personId, id)),
      }),
    },
  },
  channels: [
    {
      name: rowChannelName(':rowId'),
      isPresence: true,
      admits(person, { rowId = '' }, site) {
        const row = site.tables.customRows.get(rowId);
        return !!row && createRowReader(site, person.id).sees(row);
      },
    },
    {
      name: tableChannelName(':tableId'),
      admits: (person, { tableId = '' }, site) => reachesTable(site, person.id, tableId),
    },
  ],
  seeds: { customData: customDataSeed },
  services: { customData: createCustomData },
  start(site) {
    failInterruptedImports(site);
    site.services.projectThings.offer(rowsOfProjects);
  },
});
