import { queryOptions } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  readFieldColumns,
  readFieldOptions,
  searchWorkflowTablePeople,
  type AskingField,
} from '@velmora/core/workflow/node-form/node-form-requests';

/** If no workflow is open, nothing is read. */
export type OpenAskingField = Omit<AskingField, 'workflowId'> & { workflowId: string | null };

/** The options of a field that are only known to the site. */
export const fieldOptionsQuery = (http: HttpClient, asking: OpenAskingField) =>
  fieldQuery('field-options', asking, (field) => readFieldOptions(http, field));

/** The columns to which a mapper field can assign values. */
export const fieldSchemaQuery = (http: HttpClient, asking: OpenAskingField) =>
  fieldQuery('field-columns', asking, (field) => readFieldColumns(http, field));

/** The people of a table. A node holds only the ids of those that were picked for its columns. */
export const tablePeopleQuery = (http: HttpClient, workflowId: string | null, tableId: string | null) =>
  queryOptions({
    queryKey: ['workflow', 'table-people', workflowId, tableId],
    queryFn: () => searchWorkflowTablePeople(http, workflowId!, tableId!, ''),
    enabled: workflowId !== null && tableId !== null,
  });

function fieldQuery<Row>(
  name: string,
  { workflowId, ...asking }: OpenAskingField,
  read: (asking: AskingField) => Promise<Row[]>,
) {
  return queryOptions({
    queryKey: ['workflow', name, workflowId, asking],
    queryFn: () => read({ ...asking, workflowId: workflowId! }),
    enabled: workflowId !== null,
  });
}
