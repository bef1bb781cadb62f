import { ROWS_PATH } from '@velmora/core/custom-data/row/row-endpoints';
import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import type { SentGrant } from '@velmora/core/permission/permission-answer';
import { holdsPermission } from '@velmora/core/permission/permission-sets';
import type { Site } from '../../kit/site';
import { definePermissions } from '../../shared/permission/define-permissions';
import { groupOf } from '../../shared/permission/grantees';
import { DELETE, EDIT, VIEW } from '../../shared/permission/permission-kind';
import { TABLE_RIGHTS, tableRights } from '../custom-table/table-rights';
import type { StoredRow } from './stored-row';

const ROW_RIGHTS = [EDIT, DELETE, VIEW] as const;
export type RowRight = (typeof ROW_RIGHTS)[number]['value'];

const OF_TABLE = 'table:';
const listIdOf = (row: StoredRow) => (row.inherits ? OF_TABLE + row.tableId : row.id);

/** Only a row's owner changes its Grant List. A row without a list of its own follows that of its table. */
export const rowRights = definePermissions({
  name: 'custom-row',
  path: ROWS_PATH,
  rights: ROW_RIGHTS,
  move: 'never',
  find({ tables }, id) {
    const row = tables.customRows.get(id);
    const table = row && tables.customTables.get(row.tableId);
    if (!table) return undefined;
    return { ownerId: row.ownerId, projectId: table.projectId, listId: listIdOf(row) };
  },
  listOfOtherKind: (site, listId) =>
    listId.startsWith(OF_TABLE) ? rowsListOf(site, listId.slice(OF_TABLE.length)) : undefined,
  write({ tables }, id, { ownerId }, { follows }): void {
    tables.customRows.patch(id, { ownerId, ...(typeof follows === 'boolean' && { inherits: follows }) });
  },
  moreAnswer(site, id): Record<string, unknown> {
    const row = site.tables.customRows.get(id)!;
    const table = site.tables.customTables.get(row.tableId)!;
    const list = rowsListOf(site, table.id).filter(({ id: grantee }) => grantee !== row.ownerId);
    return {
      follows: row.inherits,
      followed_list: {
        title: table.name,
        grants: tableRights.lists.described(site, list, table.projectId),
      },
    };
  },
});

/** The rights on rows that a table's Grant List gives. The table's owner is added, since no list names them. */
function rowsListOf(site: Site, tableId: string): SentGrant[] {
  const table = site.tables.customTables.get(tableId);
  if (!table) return [];
  const granted = tableRights.lists.get(site, tableId).flatMap((row) => {
    const words = ROW_RIGHTS.map(({ value }) => value).filter((right) =>
      holdsPermission(`${right}_rows`, row.words, TABLE_RIGHTS),
    );
    return words.length > 0 ? [{ ...row, words }] : [];
  });
  return [{ kind: MEMBER_KIND, id: table.ownerId, words: ['edit', 'delete'] }, ...granted];
}

/** Whether anybody except its owner can see the row. The owner's own agents and workflows do not count. */
export const isShared = (site: Site, row: StoredRow): boolean =>
  rowRights.lists
    .get(site, listIdOf(row))
    .some(({ kind, id }) => !groupOf(kind)?.follows_owner && (kind !== MEMBER_KIND || id !== row.ownerId));
