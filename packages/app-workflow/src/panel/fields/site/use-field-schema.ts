/*
 * Reads the columns of a table for the open workflow and reduces the query to the columns, a
 * loading flag, an error text and a function that reads again.
 */
import { useQuery } from '@tanstack/react-query';
import { dependenciesOf, serverFieldReadOf } from '@velmora/core/workflow/node-form/choices/site-choices';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { fieldSchemaQuery } from '@velmora/hooks/workflow/node-form/field-queries';
import { useOpenWorkflowKey } from '../../open-workflow-key';
import type { FieldProps } from '../field-props';

/** Returns the columns of the table that is to be filled. */
export function useFieldSchema({
  field,
  values,
  nodeType,
}: Pick<FieldProps, 'field' | 'values' | 'nodeType'>) {
  const workflowId = useOpenWorkflowKey();
  // The request carries only these parameters, so other form values do not become part of it.
  const parameters = dependenciesOf(field, values);
  const query = useQuery(
    fieldSchemaQuery(useHttpClient(), { workflowId, nodeType, fieldKey: field.key, parameters }),
  );
  const { answer, isReading, error } = serverFieldReadOf(query, '欄位載入失敗，請再試一次。');
  // A caller of `reload` gets no promise and sees the result in a later render.
  return { columns: answer, loading: isReading, error, reload: () => void query.refetch() };
}
