import { useQuery } from '@tanstack/react-query';
import { FieldInput } from '@velmora/app-shared/custom-table/field-input/field-input';
import type { FieldInputProps } from '@velmora/app-shared/custom-table/field-input/field-input-props';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { tablePeopleQuery } from '@velmora/hooks/workflow/node-form/field-queries';
import { StatusText } from '@velmora/ui/form/status-text';
import { useState } from 'react';
import { useOpenWorkflowKey } from '../../open-workflow-key';

/** The input of a 人員 column. Its value contains only ids, so the names are read from the site. */
export function MapperPeopleInput({ value, ...props }: FieldInputProps) {
  // The input itself knows the names of those who are picked in it.
  const [needsNames] = useState(value !== null);
  const query = tablePeopleQuery(useHttpClient(), useOpenWorkflowKey(), props.field.custom_table_id);
  const { data, isLoading, isFetched } = useQuery({ ...query, enabled: query.enabled && needsNames });
  // If the names could not be read, a later try does not take away the box.
  if (isLoading && !isFetched) return <StatusText size="xs">載入中…</StatusText>;

  const named = (id: unknown) => data?.find((person) => person.id === id) ?? id;
  return <FieldInput {...props} value={Array.isArray(value) ? value.map(named) : named(value)} />;
}
