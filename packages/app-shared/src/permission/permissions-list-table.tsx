/*
 * Lays out a Grant List as a table and works out what each row needs: the label of its kind, the
 * names of its permissions, whether they can be changed, and a note. Changes are not handled here;
 * the callbacks go to the rows as they came.
 */
import { kindLabelOf } from '@velmora/core/permission/grantee-kinds';
import type { Grant, GranteeKind, PermissionOption } from '@velmora/core/permission/permission-answer';
import { GRANT_LIST_COLUMNS, GRANT_LIST_REMOVE } from '@velmora/core/permission/permission-words';
import { permissionLabels } from '@velmora/core/permission/permission-sets';
import { loadedRead, type NoneWords } from '@velmora/core/async/read';
import { ReadLine } from '@velmora/ui/status/read-line';
import { PermissionsListRow, type PermissionsListRowProps } from './permissions-list-row';

/** Returns an additional note below a row, if there is one. */
export type RowNote = (grant: Grant) => string | null | undefined;

export interface PermissionsListTableProps extends Pick<
  PermissionsListRowProps,
  'editable' | 'onChangePermissions' | 'onRemove'
> {
  grants: readonly Grant[];
  kinds: readonly GranteeKind[];
  /**
   * Serves two purposes: it names the permissions in every row and offers the choices in rows that
   * can be changed.
   */
  permissionOptions: readonly PermissionOption[];
  emptyNote: NoneWords;
  /**
   * Has a say only if the table is editable. A grant refused here can still be removed.
   */
  mayChangePermissions: (grant: Grant) => boolean;
  rowNote?: RowNote;
}

export function PermissionsListTable({
  grants,
  kinds,
  permissionOptions,
  emptyNote,
  editable,
  mayChangePermissions,
  rowNote,
  onChangePermissions,
  onRemove,
}: PermissionsListTableProps) {
  // The key joins kind and id, because a user and a role may share an id. Widths are set on the
  // header cells since `table-fixed` takes the columns from the first row. A row that may not be
  // changed gets null options but keeps its names, which were looked up before. A missing
  // `rowNote`, or one that returns undefined, becomes null. The line for an empty list stands
  // below the table, so the header stays visible without any grants.
  return (
    <div className="overflow-x-auto">
      <table data-test="permission-list" className="w-full min-w-72 table-fixed text-left text-sm">
        <thead>
          <tr className="h-8 border-y border-line bg-surface-4 text-xs text-muted *:px-2 *:font-normal *:whitespace-nowrap">
            <th className="w-44 @max-md/rights:w-auto">{GRANT_LIST_COLUMNS.grantee}</th>
            <th className="w-36 @max-xl/rights:w-28 @max-md/rights:w-[27%]">{GRANT_LIST_COLUMNS.kind}</th>
            <th className="@max-md/rights:w-28">{GRANT_LIST_COLUMNS.word}</th>
            {editable && (
              <th className="relative w-8">
                <span className="sr-only">{GRANT_LIST_REMOVE}</span>
              </th>
            )}
          </tr>
        </thead>
        <tbody>
          {grants.map((grant) => (
            <PermissionsListRow
              key={`${grant.kind}:${grant.id}`}
              grant={grant}
              kindLabel={kindLabelOf(kinds, grant)}
              permissionNames={permissionLabels(grant.words, permissionOptions)}
              editable={editable}
              permissionOptions={editable && mayChangePermissions(grant) ? permissionOptions : null}
              note={rowNote?.(grant) ?? null}
              onChangePermissions={onChangePermissions}
              onRemove={onRemove}
            />
          ))}
        </tbody>
      </table>
      <ReadLine
        read={loadedRead(grants)}
        none={emptyNote}
        data-test="permission-list-empty"
        centered
        className="px-2 py-4"
      />
    </div>
  );
}
