import { tableEditStartOf } from '../custom-table/table-edit/table-edit-start';
import type { CustomTable } from '../custom-table/table/custom-table';
import type { HttpClient } from '../http/http-client';
import { readListRows } from '../list-table/look-in-list-table';
import { isSameGrantee, MEMBER_KIND, namesPeople } from '../permission/grantee-kinds';
import type { Grant, PermissionAnswer } from '../permission/permission-answer';
import { TABLE_LIST_ADDRESS } from '../settings/table-list-address';

/**
 * The permissions of the table of a view, or null if the person may not see them. The site sends their address only in
 * the list of tables in the settings.
 */
export async function readTablePermissions(
  http: HttpClient,
  { id, name }: Pick<CustomTable, 'id' | 'name'>,
): Promise<PermissionAnswer | null> {
  const rows = await readListRows(http, TABLE_LIST_ADDRESS, name);
  for (const call of rows.flatMap(({ _calls }) => _calls)) {
    const start = tableEditStartOf(http, call);
    if (!start?.permissions || start.name !== name) continue;
    // Another table may have the same name.
    if ((await start.ports.readTable()).id === id) return start.ports.readPermissions();
  }
  return null;
}

/**
 * Whether somebody in the Grant List of a view has no permission for its table, and therefore sees nothing in the view. Nobody
 * can tell who has a role, so any group of people counts for all members of the project.
 */
export function lacksTablePermission({ owner, grants, kinds }: PermissionAnswer, person: Grant): boolean {
  const mayInclude = (row: Grant) => {
    const kind = kinds.find(({ value }) => value === row.kind);
    return row.kind !== MEMBER_KIND && person.member === true && (!kind || namesPeople(kind));
  };
  return (
    person.kind === MEMBER_KIND &&
    person.id !== owner?.id &&
    !grants.some((row) => isSameGrantee(row, person) || mayInclude(row))
  );
}
