import * as v from 'valibot';
import { endpoint, rowsOf } from '../../http/endpoint';
import { customTableShape, placeProjectShape } from './custom-table';

export const TABLES_PATH = '/custom-data/api/tables';
export const TABLE_PATH = `${TABLES_PATH}/:id` as const;

export const tableListAnswerShape = v.object({
  data: rowsOf(customTableShape),
  /** The projects that the reader is a member of. */
  projects: v.nullish(rowsOf(placeProjectShape), () => []),
});
export type TableListAnswer = v.InferOutput<typeof tableListAnswerShape>;

export const tableEndpoints = {
  list: endpoint({ method: 'GET', path: TABLES_PATH, answer: tableListAnswerShape }),
  read: endpoint({ method: 'GET', path: TABLE_PATH, answer: customTableShape }),
};
