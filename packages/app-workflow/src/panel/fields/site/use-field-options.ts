import { useQuery } from '@tanstack/react-query';
import { dependenciesOf, serverFieldReadOf } from '@velmora/core/workflow/node-form/choices/site-choices';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { fieldOptionsQuery } from '@velmora/hooks/workflow/node-form/field-queries';
import { useOpenWorkflowKey } from '../../open-workflow-key';
import type { FieldProps } from '../field-props';

type Asking = Pick<FieldProps, 'field' | 'values' | 'nodeType'>;

/** Returns the options of a field that only the site knows, for the open workflow. */
export function useFieldOptions(
  { field, values, nodeType }: Asking,
  extra?: Readonly<Record<string, unknown>>,
) {
  const workflowId = useOpenWorkflowKey();
  const parameters = { ...dependenciesOf(field, values), ...extra };
  const query = useQuery(
    fieldOptionsQuery(useHttpClient(), { workflowId, nodeType, fieldKey: field.key, parameters }),
  );
  const { answer, isReading, error } = serverFieldReadOf(query, '選項載入失敗，請再試一次。');
  /** This replaces the text of the select, which would otherwise say that nothing is chosen. */
  const unread = (isReading && '載入中…') || (error && '沒有讀到') || undefined;
  return { options: answer, loading: isReading, error, unread, reload: () => void query.refetch() };
}
