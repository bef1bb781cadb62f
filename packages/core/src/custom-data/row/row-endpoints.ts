import * as v from 'valibot';
import { endpoint, idAsText } from '../../http/endpoint';
import { isJsonNode, type BodyDoc } from '../../document/body-doc';
import { shareEndpointsUnder } from '../../sharing/share-endpoints';
import { viewKeyEntries } from '../../table-view/view-ref';
import { customDataRowShape, fieldValuesShape } from './custom-data-row';

export const ROWS_PATH = '/custom-data/api/rows';
export const ROW_PATH = `${ROWS_PATH}/:id` as const;

const viewKeysShape = v.object(viewKeyEntries);

/**
 * An action on a row, such as `archive`. If its response was lost, the row is read to find out whether it was carried
 * out.
 */
const stepEndpoint = <const Word extends string>(word: Word) =>
  endpoint({
    method: 'POST',
    path: `${ROW_PATH}/${word}` as const,
    whenLost: 'if-missing',
    does: 'set',
    isPatient: true,
    answer: 'none',
  });

/** Each request may name the view through which the person has access to the row. */
export const rowEndpoints = {
  create: endpoint({
    method: 'POST',
    path: ROWS_PATH,
    body: v.object({ custom_table_id: v.string(), ...viewKeyEntries }),
    whenLost: 'if-missing',
    answer: customDataRowShape,
  }),
  /** The site responds with 404 for a row in the trash. */
  read: endpoint({ method: 'GET', path: ROW_PATH, query: viewKeysShape, answer: customDataRowShape }),
  /** The body has exactly one of title, content and table. */
  update: endpoint({
    method: 'PATCH',
    path: ROW_PATH,
    body: v.object({
      title: v.optional(v.string()),
      content: v.optional(v.custom<BodyDoc>(isJsonNode)),
      custom_table_id: v.optional(v.string()),
      ...viewKeyEntries,
    }),
    whenLost: 'again',
    answer: customDataRowShape,
  }),
  /** If a value is refused, the site responds with 422, with an error for `values.{field id}`. */
  saveValues: endpoint({
    method: 'PATCH',
    path: `${ROW_PATH}/values`,
    body: v.object({
      values: fieldValuesShape,
      ...viewKeyEntries,
    }),
    whenLost: 'again',
    answer: customDataRowShape,
  }),

  pin: stepEndpoint('pin'),
  unpin: stepEndpoint('unpin'),
  archive: stepEndpoint('archive'),
  unarchive: stepEndpoint('unarchive'),
  trash: stepEndpoint('trash'),
  restore: stepEndpoint('restore'),
  /** Makes a document from the row's title and body. */
  convert: endpoint({
    method: 'POST',
    path: `${ROW_PATH}/convert`,
    body: v.object({
      parent_id: v.nullable(v.string()),
      /** Also moves the row to the trash. */
      delete_row: v.boolean(),
      ...viewKeyEntries,
    }),
    whenLost: 'look',
    isLong: true,
    answer: v.object({ id: idAsText, parent_id: v.nullish(idAsText, null), link: v.string() }),
  }),
  forceDelete: endpoint({ method: 'DELETE', path: ROW_PATH, whenLost: 'again', answer: 'none' }),

  ...shareEndpointsUnder(ROW_PATH),
};
