import { queryOptions } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  readFieldColumns,
  readFieldOptions,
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
