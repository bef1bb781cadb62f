/*
 * Serves the searchable list of tables that a person may view, each with a call that opens it for
 * editing.
 */
import { TABLES_PATH } from '@velmora/core/custom-table/table/table-endpoints';
import { TABLE_LIST_ADDRESS } from '@velmora/core/settings/table-list-address';
import { EDIT_ACTION, serveList } from '../../shared/serve-list';
import { tableRights } from './table-rights';

/** Every table that the person owns or has a right on, in all projects and in 私人. */
export const tableListRoute = serveList(TABLE_LIST_ADDRESS, {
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
        // Encoded, because the id becomes one segment of the path.
        const url = `${site.address}${TABLES_PATH}/${encodeURIComponent(id)}`;
        // The address of the permissions is added to the values only if there is one for this
        // person, so the key can be missing.
        const permissions = tableRights.addressFor(site, person.id, id);
        return {
          id,
          name,
          _calls: [{ key: 'edit', url, values: { name, table: url, ...(permissions && { permissions }) } }],
        };
      }),
});
