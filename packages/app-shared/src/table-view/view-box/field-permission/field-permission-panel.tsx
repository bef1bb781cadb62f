import type { FieldPermissionPart } from '@velmora/hooks/table-view/settings-box/permission/field-permission-part';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import type { FC } from 'react';

export const FieldPermissionPanel: FC<{ part: FieldPermissionPart }> = () => (
  <FormPaneTitle>欄位權限</FormPaneTitle>
);
