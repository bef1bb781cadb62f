/*
 * Fills the columns of a table in one of two ways, depending on the mode in the saved value.
 * `ResourceMapperField` reads the columns and hands the result to `DefinedColumns`, which renders
 * a `MapperColumn` for each column in define mode. A column gets only its own part of the value,
 * and its change is merged into the whole with `withMapperColumn`. The components keep no copy of
 * the value, so what is shown follows from `value` and the read.
 */
import { useQuery } from '@tanstack/react-query';
import { PeopleSearchContext } from '@velmora/app-shared/custom-table/field-input/pick/pick-searches';
import { failedRead } from '@velmora/core/async/read';
import { ownValue } from '@velmora/core/value/own-value';
import {
  DEFINE_MODE,
  mapperColumnPreview,
  mapperColumns,
  mapperValueOf,
  withMapperColumn,
  withMapperMode,
} from '@velmora/core/workflow/node-form/choices/mapper-value';
import {
  choicesWaitNote,
  dependenciesOf,
  serverFieldReadOf,
} from '@velmora/core/workflow/node-form/choices/site-choices';
import { searchWorkflowTablePeople } from '@velmora/core/workflow/node-form/node-form-requests';
import type { SearchPeople } from '@velmora/hooks/custom-table/filter-searches';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { fieldSchemaQuery } from '@velmora/hooks/workflow/node-form/field-queries';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { useContext, useMemo, type ReactNode } from 'react';
import { useOpenWorkflowKey } from '../../open-workflow-key';
import { FieldLabelsContext } from '../field-labels-context';
import type { FieldProps } from '../field-props';
import { MapperColumn } from './mapper-column';

/** Fills the columns of a table, separately or all at once by their names. */
export function ResourceMapperField(props: FieldProps) {
  const { field, value, onChange, disabled } = props;
  // The read happens here and not in `DefinedColumns`, because the error and its button to try
  // again are shown below both modes.
  const read = useFieldSchema(props);
  const { mode } = mapperValueOf(value);
  return (
    <div className="flex flex-col gap-3">
      <SelectGroup
        aria-label="欄位對應模式"
        value={mode}
        options={field.modes}
        disabled={disabled}
        onChange={(picked) => onChange(withMapperMode(value, String(picked)))}
      />
      {mode === DEFINE_MODE ? (
        <DefinedColumns {...props} read={read} />
      ) : (
        <p className="rounded-md bg-surface px-2.5 py-2 text-xs text-muted">
          輸入項目會依欄位名稱自動對應。先讀 fields 層，再讀最上層，所以資料表接資料表、或 Webhook
          傳入扁平資料都能對應。
        </p>
      )}
      {read.error !== '' && <ReadFailed read={failedRead(read.error, read.reload)} size="xs" />}
    </div>
  );
}

function DefinedColumns({
  field,
  value,
  onChange,
  values,
  preview,
  read,
  ...rest
}: FieldProps & { read: ReturnType<typeof useFieldSchema> }) {
  // The context is read before the first return below, since hooks must run in the same order in
  // each render.
  const waitNote = choicesWaitNote(field, values, useContext(FieldLabelsContext));
  const columns = mapperColumns(read.columns);
  // The order of these checks matters. An empty list of columns also occurs while they are read or
  // after a failure, and the last check would then ask for a table that may already be chosen.
  if (waitNote !== '') return <StatusText size="xs">{waitNote}</StatusText>;
  if (read.loading) return <StatusText size="xs">載入欄位中…</StatusText>;
  // The parent shows the error, so nothing is repeated here.
  if (read.error !== '') return null;
  if (columns.length === 0) return <StatusText size="xs">請先選擇資料表，才會顯示它的欄位。</StatusText>;
  return (
    <WorkflowPeople>
      {columns.map((column) => (
        <MapperColumn
          key={column.id}
          field={field}
          column={column}
          value={ownValue(mapperValueOf(value).values, String(column.id)) ?? null}
          onChange={(next) => onChange(withMapperColumn(value, column, next))}
          preview={mapperColumnPreview(preview, value, column)}
          previewLoading={rest.previewLoading}
          hasInput={rest.hasInput}
          disabled={rest.disabled}
        />
      ))}
    </WorkflowPeople>
  );
}

/** People are searched through the workflow, because the person who edits it may have no access to the table itself. */
function WorkflowPeople({ children }: { children: ReactNode }) {
  const http = useHttpClient();
  const workflowId = useOpenWorkflowKey();
  // The function is kept until the client or the workflow changes. A new one in each render would
  // make everything that uses the context render again. Without an open workflow there is nothing
  // to search through, and the context gets null.
  const search = useMemo(
    (): SearchPeople | null =>
      workflowId === null
        ? null
        : (tableId, words) => searchWorkflowTablePeople(http, workflowId, tableId, words),
    [http, workflowId],
  );
  return <PeopleSearchContext value={search}>{children}</PeopleSearchContext>;
}

/** Returns the columns of the table that is to be filled. */
export function useFieldSchema({
  field,
  values,
  nodeType,
}: Pick<FieldProps, 'field' | 'values' | 'nodeType'>) {
  const workflowId = useOpenWorkflowKey();
  // Only what `dependenciesOf` takes from `values` goes into the request, not the whole form.
  const parameters = dependenciesOf(field, values);
  const query = useQuery(
    fieldSchemaQuery(useHttpClient(), { workflowId, nodeType, fieldKey: field.key, parameters }),
  );
  const { answer, isReading, error } = serverFieldReadOf(query, '欄位載入失敗，請再試一次。');
  // `void` drops the promise of `refetch`, so callers learn the outcome from `loading` and `error`
  // in a later render.
  return { columns: answer, loading: isReading, error, reload: () => void query.refetch() };
}
