import { rowChannelName } from '@velmora/core/custom-data/row/row-channel';
import { tableChannelName } from '@velmora/core/custom-table/table/table-channel';
import { defineFeature } from '../../kit/feature';
import { reachesTable } from '../custom-table/table-answer';
import { bodyRoutes } from './body-routes';
import { bulkChangeRoute } from './bulk-change';
import { createCustomData, type CustomData } from './custom-data-service';
import { formulaRoutes } from './formula/formula-routes';
import { pickRoutes } from './pick-routes';
import { rowHistory } from './row-history';
import { createRowReader } from './row-reader';
import { rowsOfProjects } from './rows-of-projects';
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
