import { ownValue } from '@velmora/core/value/own-value';
import type { Read } from '@velmora/core/async/read';
import { withRowChoices } from '@velmora/core/workflow/node-form/choices/row-choices';
import { shownChoices } from '@velmora/core/workflow/node-form/choices/saved-choice';
import { fieldValueIn, fieldValuesIn, fieldWrites } from '@velmora/core/workflow/node-form/field-places';
import { visibleFields } from '@velmora/core/workflow/node-form/field-visibility';
import { formRuns } from '@velmora/core/workflow/node-form/form-runs';
import type { WorkflowCredential } from '@velmora/core/workflow/node-form/node-form-endpoints';
import type { NodeField } from '@velmora/core/workflow/node-form/node-type';
import { StatusText } from '@velmora/ui/form/status-text';
import type { ReactNode } from 'react';
import { FieldLabelsContext, useFieldLabelsIn } from './field-labels-context';
import { FieldRenderer } from './field-renderer';

type Values = Readonly<Record<string, unknown>>;

export interface FieldListProps {
  /** The fields of the node's type. */
  fields: readonly NodeField[];
  /** The node's parameters from the graph. */
  values: Values;
  nodeType: string;
  /** If missing, they count as still being read. */
  credentials?: Read<readonly WorkflowCredential[]>;
  previews?: Values | undefined;
  errors?: Readonly<Record<string, string>> | undefined;
  previewLoading?: boolean;
  hasInput?: boolean;
  disabled?: boolean;
  /** True if the workflow belongs to no project. */
  privateWorkflow?: boolean;
  /** Sets one of the node's values. One edit may call this several times, with different keys. */
  onChange: (key: string, value: unknown) => void;
}

/**
 * The form of one node. Use the node's id as its key. Keep it mounted, but hidden, while another tab of the window is
 * open, because text that cannot be saved yet, such as incomplete JSON, exists only in its inputs.
 */
export function FieldList({
  fields,
  values,
  nodeType,
  credentials,
  previews,
  errors,
  previewLoading = false,
  hasInput = false,
  disabled = false,
  privateWorkflow = false,
  onChange,
}: FieldListProps) {
  const labels = useFieldLabelsIn(fields);
  const read = fieldValuesIn(fields, values);
  const shown = shownChoices(fields, read);
  const runs = formRuns(visibleFields(fields, read, privateWorkflow));
  if (runs.length === 0) {
    return (
      <StatusText size="xs" className="text-center">
        這個節點沒有可設定的欄位。
      </StatusText>
    );
  }

  const write = (field: NodeField, next: unknown) => {
    for (const [key, value] of fieldWrites(fields, values, field, next)) onChange(key, value);
  };
  return (
    <FieldLabelsContext value={labels}>
      <div className="flex flex-col gap-4">
        {runs.map((run, at) => (
          <FieldSection key={`${run.section} ${at}`} title={run.section}>
            {run.fields.map((field) => (
              <FieldRenderer
                key={field.key}
                field={withRowChoices(fields, read, field)}
                value={fieldValueIn(fields, values, field)}
                onChange={(next) => write(field, next)}
                values={shown}
                nodeType={nodeType}
                credentials={credentials}
                preview={ownValue(previews, field.key)}
                error={ownValue(errors, field.key)}
                previewLoading={previewLoading}
                hasInput={hasInput}
                disabled={disabled}
              />
            ))}
          </FieldSection>
        ))}
      </div>
    </FieldLabelsContext>
  );
}

/** A card around fields that belong together. Without a title, there is no card. */
export function FieldSection({ title, children }: { title: string; children: ReactNode }) {
  if (title === '') return <div className="flex flex-col gap-4">{children}</div>;
  return (
    <section
      aria-label={title}
      data-test="field-section"
      className="flex flex-col gap-4 rounded-lg bg-surface-4 p-3 ring ring-line"
    >
      <h3 className="text-xs font-semibold text-muted">{title}</h3>
      {children}
    </section>
  );
}
