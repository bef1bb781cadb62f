import { callAt } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { isFilledText } from '../../text/is-filled-text';
import type { RowCall } from '../../list-table/list-answer';
import { permissionReadsOf, type PermissionReads } from '../../permission/permission-requests';
import type { CustomTable } from '../table/custom-table';
import { tableEndpoints, type TableSaveBody } from '../table/table-endpoints';

export const TABLE_EDIT_ACT = 'edit';

/** Every address comes from the table's row in the settings' list. None is built here. */
export interface TableEditPorts extends PermissionReads {
  readTable(): Promise<CustomTable>;
  save(body: TableSaveBody): Promise<void>;
}

/** On what 編輯資料表 opens. */
export interface TableEditStart {
  /** Where the table is saved. */
  address: string;
  /** The name as the list has it. */
  name: string;
  /** Null for a reader who may not see the table's permissions. */
  permissions: string | null;
  ports: TableEditPorts;
}

/** Null for a call that does not open the box. */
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
  save: (body) => callAt(http, tableEndpoints.save, call.url, { body }),
});
