import { queryOptions } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  readFieldColumns,
  readFieldOptions,
  type AskingField,
} from '@velmora/core/workflow/node-form/node-form-requests';

/** Without an open workflow nothing is asked. */
export type OpenAskingField = Omit<AskingField, 'workflowId'> & { workflowId: string | null };

/** The choices of one field that only the site knows. */
export const fieldOptionsQuery = (http: HttpClient, asking: OpenAskingField) =>
  fieldQuery('field-options', asking, (field) => readFieldOptions(http, field));

/** The columns that one mapper fills. */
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
