/*
 * Answers the requests to list, read and save tables, and shows a person only tables on which they
 * have a right.
 */
import { tableEndpoints } from '@velmora/core/custom-table/table/table-endpoints';
import { found } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import { projectsOf } from '../../shared/permission/places';
import { settleStrandedViews } from '../table-view/stranded-views';
import { saveTable } from './save-table';
import { reachesTable, tableAnswer } from './table-answer';
import { tableRights } from './table-rights';

export const tableRoutes = [
  serve(tableEndpoints.list, ({ person }, site) => ({
    data: site.tables.customTables
      .all()
      .filter(({ id }) => reachesTable(site, person.id, id))
      .sort((one, other) => compare(one.name, other.name) || compare(one.id, other.id))
      .map((table) => tableAnswer(site, person.id, table)),
    projects: projectsOf(site, person.id),
  })),

  serve(tableEndpoints.read, ({ person, params: { id } }, site) => {
    // A table that the person cannot reach gives the same refusal as one that does not exist.
    const table = found(reachesTable(site, person.id, id) && site.tables.customTables.get(id));
    return tableAnswer(site, person.id, table);
  }),

  serve(tableEndpoints.save, ({ person, params: { id }, body }, site) => {
    // What remains in part after the permission fields are taken out is the table itself, for
    // saveTable.
    const { grants, owner_id, place, delete_stranded_views: deletesViews, ...part } = body;
    found(reachesTable(site, person.id, id));
    if (Object.keys(part).length > 0) saveTable(site, person.id, id, part);
    // Comes after saveTable, so that a person who gives the table away can still save its fields
    // in the same request. Keys that were not sent are left out.
    tableRights.saveFields(site, person.id, id, {
      ...(grants && { grants }),
      ...(owner_id !== undefined && { owner_id }),
      ...(place !== undefined && { place }),
    });
    settleStrandedViews(site, person.id, id, deletesViews ?? false);
  }),
];

/** Compares character codes, as the program does when it puts a new table into the list. */
const compare = (one: string, other: string) => (one < other ? -1 : Number(one > other));
