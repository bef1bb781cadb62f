import { callAt, type Fresh } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { isFilledText } from '../../text/is-filled-text';
import type { RowCall } from '../../list-table/list-answer';
import { permissionReadsOf, type PermissionReads } from '../../permission/permission-requests';
import type { CustomTable } from '../table/custom-table';
import { tableEndpoints, type TableSaveBody } from '../table/table-endpoints';

const TABLE_EDIT_ACT = 'edit';

/** The requests of the dialog. The site sends all addresses with the table's row in the settings. */
export interface TableEditPorts extends PermissionReads {
  readTable(): Promise<CustomTable>;
  /** `look` finds out whether the site has created the new fields, if the request contains any. */
  save(body: Fresh<TableSaveBody>, look?: () => Promise<boolean>): Promise<void>;
}

/** The values with which the dialog 編輯資料表 opens. */
export interface TableEditStart {
  /** The address to which changes are sent. */
  address: string;
  /** The name from the list. */
  name: string;
  /** Null if the person may not see the permissions of the table. */
  permissions: string | null;
  ports: TableEditPorts;
}

/** Null for an action that does not open the dialog. */
export function tableEditStartOf(http: HttpClient, call: RowCall): TableEditStart | null {
  const { key, url, values } = call;
  if (key !== TABLE_EDIT_ACT) return null;
  return {
    address: url,
    name: typeof values?.name === 'string' ? values.name : '',
    permissions: isFilledText(values?.permissions) ? values.permissions : null,
    ports: tableEditPorts(http, call),
  };
}

const tableEditPorts = (http: HttpClient, call: RowCall): TableEditPorts => ({
  ...permissionReadsOf(http, call),
  async readTable() {
    const address = call.values?.table;
    if (!isFilledText(address)) throw new Error('This row carries no address of its table.');
    return callAt(http, tableEndpoints.read, address);
  },
  save: (body, look) =>
    look
      ? callAt(http, { ...tableEndpoints.save, whenLost: 'if-missing' }, call.url, { body, look })
      : callAt(http, tableEndpoints.save, call.url, { body }),
});
