/*
 * Builds the field permission section of a view's settings. One part, made from the shared basis,
 * serves both the dialog, which shows and writes it, and the panel, which edits it.
 */
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { FIELD_PERMISSION_TAB } from '@velmora/core/table-view/view-setting-path';
import type { ViewBoxParts, ViewBoxSection } from '@velmora/hooks/table-view/settings-box/open-view-box';
import { createFieldPermissionPart } from '@velmora/hooks/table-view/settings-box/permission/field-permission-part';
import { FieldPermissionPanel } from './field-permission-panel';

/** The 欄位權限 section: who may see and change each field and each choice. */
export function fieldPermissionSection<Kind extends TableViewKind>({
  basis,
}: ViewBoxParts<Kind>): ViewBoxSection<Kind> {
  // Created here and not inside `panel`, so that rendering the panel again does not start with a
  // fresh part.
  const part = createFieldPermissionPart({ ...basis, reads: basis.permissionReads });
  return {
    tab: { value: FIELD_PERMISSION_TAB, label: '欄位權限', icon: 'lock' },
    part,
    shown: part.shown,
    write: part.write,
    changesRows: part.changesRows,
    panel: () => <FieldPermissionPanel part={part} />,
  };
}
