import { tableChannelName } from '@velmora/core/custom-table/table/table-channel';
import { TABLES_PATH } from '@velmora/core/custom-table/table/table-endpoints';
import type { PermissionOption } from '@velmora/core/permission/permission-answer';
import type { Site } from '../../kit/site';
import { definePermissions } from '../../shared/permission/define-permissions';
import { ownerAndPlaceIn } from '../../shared/permission/owner-and-place-in';
import { MANAGE } from '../../shared/permission/permission-kind';

/** The rights on rows count for every row that has no Grant List of its own. */
export const TABLE_RIGHTS = [
  MANAGE,
  { value: 'edit', label: '編輯資料表', includes: ['edit_fields'] },
  { value: 'edit_fields', label: '編輯資料欄位', includes: ['create_views'] },
  { value: 'create_views', label: '新增視圖', includes: ['view_rows'] },
  { value: 'create_rows', label: '新增資料', includes: ['view_rows'] },
  { value: 'edit_rows', label: '編輯資料', includes: ['view_rows'] },
  { value: 'delete_rows', label: '刪除資料', includes: ['view_rows'] },
  { value: 'view_rows', label: '檢視資料' },
] as const satisfies PermissionOption[];

export const tableRights = definePermissions({
  name: 'custom-table',
  path: TABLES_PATH,
  rights: TABLE_RIGHTS,
  move: 'replace',
  starting: {
    members: ['create_views', 'create_rows', 'edit_rows', 'delete_rows'],
    executors: ['create_rows', 'edit_rows'],
  },
  ...ownerAndPlaceIn('customTables'),
  write(site, id, belonging): void {
    site.tables.customTables.patch(id, belonging);
    tellOfPermissions(site, id);
  },
});

/** Makes the windows that show the table or one of its views read the person's rights again. */
export const tellOfPermissions = (site: Site, tableId: string): void =>
  site.live.broadcast(tableChannelName(tableId), 'permissions.changed', {});
