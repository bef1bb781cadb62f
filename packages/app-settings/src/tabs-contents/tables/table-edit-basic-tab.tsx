/*
 * Shows the name of a table as plain text, or as an input once the read table says that the person
 * may change it.
 */
import {
  TABLE_NAME_LABEL,
  TABLE_NAME_PLACEHOLDER,
} from '@velmora/core/custom-table/table-edit/table-edit-words';
import { writeInOnceDrawn } from '@velmora/core/web/first-box';
import type { TableEditBox } from '@velmora/hooks/custom-table/table-edit/table-edit-box';
import { Label } from '@velmora/ui/form/label';
import { NO_PASSWORD_MANAGER_PROPS } from '@velmora/ui/form/text-box/no-password-manager';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useId } from 'react';
import { useStore } from 'zustand';

/** The 基本設定 tab with the name, which is read-only until it is known that the person may change it. */
export function TableEditBasicTab({ box }: { box: Pick<TableEditBox, 'read' | 'name'> }) {
  const id = useId();
  // Before the read ends there is no table, so the fallback false keeps the name as text.
  const isEditable = useStore(box.read, ({ table }) => table?.can_edit_table ?? false);
  const { name, setName } = useStore(box.name);
  if (!isEditable)
    return (
      <Label label={TABLE_NAME_LABEL}>
        <p className="wrap-anywhere">{name}</p>
      </Label>
    );
  // The input is first mounted when the permission is known, and the ref runs at that moment. If
  // the input were drawn earlier and merely disabled, the ref would have run too soon to let the
  // person type at once.
  return (
    <Label label={TABLE_NAME_LABEL} htmlFor={id}>
      <TextInput
        {...NO_PASSWORD_MANAGER_PROPS}
        id={id}
        ref={writeInOnceDrawn}
        value={name}
        placeholder={TABLE_NAME_PLACEHOLDER}
        onChange={(typed) => setName(String(typed))}
      />
    </Label>
  );
}
