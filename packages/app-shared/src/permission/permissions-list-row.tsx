/*
 * Renders one grant as a table row, with an optional second row for a note. Two switches work
 * separately: `editable` adds the cell with the remove button, and `permissionOptions` decides
 * between a picker and plain tags. The row keeps no state and reports changes together with its
 * grant.
 */
import { cn } from '@velmora/core/look/cn';
import type { Grant, PermissionOption } from '@velmora/core/permission/permission-answer';
import { GRANT_LIST_COLUMNS, removeGrantLabel } from '@velmora/core/permission/permission-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { StatusText } from '@velmora/ui/form/status-text';
import { PermissionPick } from './permission-pick';
import { PermissionTags } from './permission-tags';

const RULE_CLASS = 'border-b border-line';

export interface PermissionsListRowProps {
  grant: Grant;
  kindLabel: string;
  /**
   * Ready-made labels, used only when the permissions are shown as text.
   */
  permissionNames: readonly string[];
  editable: boolean;
  /** Null if the permissions of the row cannot be changed. */
  permissionOptions: readonly PermissionOption[] | null;
  /**
   * Null or an empty text means that there is no second row.
   */
  note: string | null;
  /**
   * Gets the grant and its complete new set of permissions.
   */
  onChangePermissions: (grant: Grant, permissions: string[]) => void;
  onRemove: (grant: Grant) => void;
}

export function PermissionsListRow({
  grant,
  kindLabel,
  permissionNames,
  editable,
  permissionOptions,
  note,
  onChangePermissions,
  onRemove,
}: PermissionsListRowProps) {
  // The line below belongs to the last row of the grant: with a note it moves to the note's row,
  // so that no line cuts between the two. The note spans 4 columns when editable and 3 otherwise,
  // which must match the header of the table. `keepsOne` stops a grant from ending up without
  // permissions; to take away the last one, the whole row is removed.
  return (
    <>
      <tr data-test="permission-row" className={cn(editable ? 'h-11' : 'h-9', !note && RULE_CLASS)}>
        <td data-test="permission-row-name" className="px-2 py-1 wrap-anywhere">
          {toVisibleText(grant.name)}
        </td>
        <td data-test="permission-row-kind" className="px-2 py-1 text-muted">
          {kindLabel}
        </td>
        <td data-test="permission-row-word" className="px-2 py-1">
          {permissionOptions ? (
            <PermissionPick
              keepsOne
              value={grant.words}
              options={permissionOptions}
              onChange={(permissions) => onChangePermissions(grant, permissions)}
              aria-label={`${grant.name} 的${GRANT_LIST_COLUMNS.word}`}
              data-test="permission-row-words-pick"
            />
          ) : (
            <PermissionTags labels={permissionNames} />
          )}
        </td>
        {editable && (
          <td>
            <IconButton
              tone="danger"
              label={removeGrantLabel(grant.name)}
              data-test="permission-row-remove"
              className="flex"
              onClick={() => onRemove(grant)}
            >
              <Icon name="x" />
            </IconButton>
          </td>
        )}
      </tr>
      {note && (
        <tr className={RULE_CLASS}>
          <td colSpan={editable ? 4 : 3} data-test="permission-row-note" className="px-2 pb-2">
            <StatusText tone="warning" size="xs">
              {note}
            </StatusText>
          </td>
        </tr>
      )}
    </>
  );
}
