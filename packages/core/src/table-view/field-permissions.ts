import * as v from 'valibot';
import { callAt, endpoint, idAsText } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import type { CustomTable } from '../custom-table/table/custom-table';
import { grantShape, permissionOptionShape, type PermissionAnswer } from '../permission/permission-answer';
import { formPermissionReadsOver, type FormPermissionReads } from '../permission/permission-requests';
import { readTablePermissions } from './table-permissions';
import { VIEW_LIST_PATHS } from './view-list-paths';

/** Null if a field uses the Grant List of the view, or an option that of its field. */
const listShape = v.nullable(v.array(grantShape));

const fieldPermissionsShape = v.object({
  /** In the order of the view's layout. */
  entries: v.array(
    v.object({
      token: v.string(),
      name: v.string(),
      /** Whether the site fills in the value, so that nobody can change it. */
      is_system: v.nullish(v.boolean(), false),
      list: listShape,
      /** Only set for a 選項 field. */
      options: v.optional(
        v.array(
          v.object({ id: idAsText, name: v.string(), color: v.nullish(v.string(), null), list: listShape }),
        ),
      ),
    }),
  ),
  may_manage: v.boolean(),
  words: v.array(permissionOptionShape),
  option_words: v.array(permissionOptionShape),
  /** The Grant List of the view. The list of a field starts with it. */
  view_rows: v.array(grantShape),
  /** The address for finding a person by email address. */
  people: v.string(),
  /** The address of the people who can be added, and of the types of all grantees. */
  candidates: v.string(),
});
export type FieldPermissions = v.InferOutput<typeof fieldPermissionsShape>;

/** Only the practice site uses this path. The client uses the address in the view's data. */
export const fieldPermissionsEndpoint = endpoint({
  method: 'GET',
  path: `${VIEW_LIST_PATHS.board}/:id/field-permissions`,
  answer: fieldPermissionsShape,
});

/** The requests for the tabs 權限 and 欄位權限 in the settings of a view. */
export interface ViewPermissionReads extends FormPermissionReads {
  readFieldPermissions(address: string): Promise<FieldPermissions>;
  readTablePermissions(table: CustomTable): Promise<PermissionAnswer | null>;
}

export const viewPermissionReadsOver = (http: HttpClient): ViewPermissionReads => ({
  ...formPermissionReadsOver(http),
  readFieldPermissions: (address) => callAt(http, fieldPermissionsEndpoint, address),
  readTablePermissions: (table) => readTablePermissions(http, table),
});
