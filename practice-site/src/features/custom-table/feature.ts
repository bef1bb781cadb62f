/*
 * Answers the requests that list, read and save custom tables, and tells people with an open table
 * when their rights may have changed. Reading and saving first ask `reachesTable`; a save is then
 * split between the table itself, its rights and its views. The list for the settings has its own
 * route and asks for the 'view' right instead. The listeners are set up once the site starts.
 */
import { tableEndpoints, TABLES_PATH } from '@velmora/core/custom-table/table/table-endpoints';
import { TABLE_LIST_ADDRESS } from '@velmora/core/settings/table-list-address';
import { defineFeature } from '../../kit/feature';
import { found } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import { projectsOf } from '../../shared/permission/places';
import { EDIT_ACTION, serveList } from '../../shared/serve-list';
import { deleteStrandedViews } from '../table-view/stranded-views';
import { saveTable } from './save-table';
import { reachesTable, tableAnswer } from './table-answer';
import { tableRights, tellOfPermissions } from './table-rights';

const tableRoutes = [
  serve(tableEndpoints.list, ({ person }, site) => ({
    data: site.tables.customTables
      .all()
      .filter(({ id }) => reachesTable(site, person.id, id))
      .sort((one, other) => compare(one.name, other.name) || compare(one.id, other.id))
      .map((table) => tableAnswer(site, person.id, table)),
    projects: projectsOf(site, person.id),
  })),

  serve(tableEndpoints.read, ({ person, params: { id } }, site) => {
    // An unreachable table and an absent one take the same way out, so the answer does not tell
    // them apart.
    const table = found(reachesTable(site, person.id, id) && site.tables.customTables.get(id));
    return tableAnswer(site, person.id, table);
  }),

  serve(tableEndpoints.save, ({ person, params: { id }, body }, site) => {
    // What is left in `part` belongs to the table itself. A body with only `grants` leaves it
    // empty and skips `saveTable`.
    const { grants, owner_id, place, delete_stranded_views: deletesViews, ...part } = body;
    found(reachesTable(site, person.id, id));
    if (Object.keys(part).length > 0) saveTable(site, person.id, id, part);
    // Only keys that were sent are passed on. `owner_id` and `place` are compared with undefined,
    // so a null still counts as sent.
    tableRights.saveFields(site, person.id, id, {
      ...(grants && { grants }),
      ...(owner_id !== undefined && { owner_id }),
      ...(place !== undefined && { place }),
    });
    // Comes last, when the new fields and rights are already in place.
    deleteStrandedViews(site, person.id, id, deletesViews ?? false);
  }),
];

/** Every table that the person owns or has a right on, in all projects and in 私人. */
const tableListRoute = serveList(TABLE_LIST_ADDRESS, {
  plan: {
    columns: [{ key: 'name', label: '名稱', sortable: true }],
    search: { placeholder: '搜尋資料表' },
    empty_text: '還沒有資料表。',
    row_actions: [EDIT_ACTION],
    title_key: 'name',
    default_order: 'name',
  },
  rows: (person, site) =>
    site.tables.customTables
      .all()
      .filter(({ id }) => tableRights.may(site, person.id, id, 'view'))
      .map(({ id, name }) => {
        const url = `${site.address}${TABLES_PATH}/${encodeURIComponent(id)}`;
        // Without an address the key is left out of the values entirely.
        const permissions = tableRights.addressFor(site, person.id, id);
        return {
          id,
          name,
          _calls: [{ key: 'edit', url, values: { name, table: url, ...(permissions && { permissions }) } }],
        };
      }),
});

/** Compares character codes, as the program does when it puts a new table into the list. */
const compare = (one: string, other: string) => (one < other ? -1 : Number(one > other));

export default defineFeature({
  routes: [...tableRights.routes, ...tableRoutes, tableListRoute],
  start(site) {
    const { services, tables } = site;
    services.projectThings.offer(tableRights.thingsOfProjects('資料表'));

    // People who have a table open are told at once when they leave its project or get other roles there.
    const tell = (projectId: string) =>
      tables.customTables.where({ projectId }).forEach(({ id }) => tellOfPermissions(site, id));
    // No `row` means that a member was removed, so the project is taken from `was`. Joining a
    // project tells nobody here.
    tables.projectMembers.onChange(({ row, was }) => {
      if (!row && was) tell(was.projectId);
    });
    tables.projectRoles.onChange(({ row, was }) => {
      // Compares the ids as joined text, so 'lin,wu' against 'lin' is a change, and so is a
      // deleted role. A new role has no `was` and is passed over.
      if (was && String(row?.personIds) !== String(was.personIds)) tell(was.projectId);
    });
  },
});
