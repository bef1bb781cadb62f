import { queryOptions } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  readFieldColumns,
  readFieldOptions,
  searchWorkflowTablePeople,
  type FieldToRead,
} from '@velmora/core/workflow/node-form/node-form-requests';

/** `workflowId` is null if no workflow is open. Then nothing is read. */
type FieldOfOpenWorkflow = Omit<FieldToRead, 'workflowId'> & { workflowId: string | null };

/** The options of a field that are only known to the site. */
export const fieldOptionsQuery = (http: HttpClient, field: FieldOfOpenWorkflow) =>
  fieldQuery('field-options', readFieldOptions, http, field);

/** The columns to which a mapper field can assign values. */
export const fieldSchemaQuery = (http: HttpClient, field: FieldOfOpenWorkflow) =>
  fieldQuery('field-columns', readFieldColumns, http, field);

/** The people of a table. A node holds only the ids of those that were picked for its columns. */
export const tablePeopleQuery = (http: HttpClient, workflowId: string | null, tableId: string | null) =>
  queryOptions({
    queryKey: ['workflow', 'table-people', workflowId, tableId],
    queryFn: () => searchWorkflowTablePeople(http, workflowId!, tableId!, ''),
    enabled: workflowId !== null && tableId !== null,
  });

function fieldQuery<Row>(
  name: string,
  read: (http: HttpClient, field: FieldToRead) => Promise<Row[]>,
  http: HttpClient,
  { workflowId, ...field }: FieldOfOpenWorkflow,
) {
  return queryOptions({
    queryKey: ['workflow', name, workflowId, field],
    queryFn: () => read(http, { ...field, workflowId: workflowId! }),
    enabled: workflowId !== null,
  });
}
