import * as v from 'valibot';
import { callAt, endpoint, idAsText } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import { granteeKindShape, grantShape, grantWordShape } from '../permission/permission-answer';
import { formPermissionReadsOver, type FormPermissionReads } from '../permission/permission-requests';
import { VIEW_LIST_PATHS } from './view-list-paths';

/** Null for a card that follows its view, or a choice that follows its field. */
const listShape = v.nullable(v.array(grantShape));

export const fieldPermissionsShape = v.object({
  /** In the order of the view's Field Layout. */
  entries: v.array(
    v.object({
      token: v.string(),
      name: v.string(),
      /** Filled by the site, so that it can only be seen. */
      is_system: v.nullish(v.boolean(), false),
      list: listShape,
      /** Of a 選項 field. */
      options: v.optional(
        v.array(
          v.object({ id: idAsText, name: v.string(), color: v.nullish(v.string(), null), list: listShape }),
        ),
      ),
    }),
  ),
  may_manage: v.boolean(),
  words: v.array(grantWordShape),
  option_words: v.array(grantWordShape),
  /** The view's own Grant List, with which a card's list starts. */
  view_rows: v.array(grantShape),
  /** Names the kinds of the rows, also for a reader who gets no candidates. */
  kinds: v.nullish(v.array(granteeKindShape), () => []),
  /** The address at which one person is found by email. */
  people: v.string(),
  /** The address of those who can be added. */
  candidates: v.string(),
});
export type FieldPermissions = v.InferOutput<typeof fieldPermissionsShape>;

/** Only a site builds this path. The client asks at the address that the view hands over. */
export const fieldPermissionsEndpoint = endpoint({
  method: 'GET',
  path: `${VIEW_LIST_PATHS.board}/:id/field-permissions`,
  answer: fieldPermissionsShape,
});

/** The reads behind the tabs 權限 and 欄位權限 of a view's settings. */
export interface ViewPermissionReads extends FormPermissionReads {
  readFieldPermissions(address: string): Promise<FieldPermissions>;
}

export const viewPermissionReadsOver = (http: HttpClient): ViewPermissionReads => ({
  ...formPermissionReadsOver(http),
  readFieldPermissions: (address) => callAt(http, fieldPermissionsEndpoint, address),
});
