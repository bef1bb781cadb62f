import { cutText } from '@velmora/core/text/cut-text';
import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { holdsStructuredValue } from '@velmora/core/workflow/node-form/field-kinds';
import type { NodeField } from '@velmora/core/workflow/node-form/node-type';
import { Icon } from '@velmora/ui/button/icon';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useMemo, type MouseEvent, type ReactNode } from 'react';
import { useFieldId } from './field-id';
import type { AttentionListeners } from './use-attention';

export interface FieldShellProps {
  field: NodeField;
  /** The calculated value from the site. */
  preview?: unknown;
  error?: string | undefined;
  /** Shown at the end of the title line. */
  labelAside?: ReactNode;
  size?: 'sm' | 'xs';
  attention?: AttentionListeners;
  children: ReactNode;
}

/** The frame of every field: its title, its help and its calculated value. */
export function FieldShell({
  field,
  preview,
  error,
  labelAside,
  size = 'sm',
  attention,
  children,
}: FieldShellProps) {
  const { label, required, description, kind } = field;
  const id = useFieldId(field);
  // The fields of a group without a label look like fields of the form itself.
  if (label === '' && description === '' && holdsStructuredValue(kind)) return <div>{children}</div>;
  return (
    <Label
      {...attention}
      label={label}
      htmlFor={id}
      required={required}
      size={size}
      onClick={focusEditor}
      className="min-w-0"
      aside={
        <span className="ml-auto flex h-5 items-center gap-2">
          {labelAside}
          {description !== '' && (
            <Tooltip content={description}>
              <span role="img" className="inline-flex text-sm text-muted">
                <Icon name="error" />
              </span>
            </Tooltip>
          )}
        </span>
      }
    >
      {children}
      {error ? (
        <StatusText tone="error" size="xs">
          {error}
        </StatusText>
      ) : (
        <PreviewLine preview={preview} />
      )}
    </Label>
  );
}

/** Data may be long, and the browser lays out the whole text at once. */
const MOST_LINE_CHARACTERS = 300;
const MOST_TOOLTIP_CHARACTERS = 2000;

function PreviewLine({ preview }: { preview: unknown }) {
  const text = useMemo(() => cutText(cellText(preview), MOST_TOOLTIP_CHARACTERS, '…'), [preview]);
  if (text === '') return null;
  return (
    <Tooltip content={text}>
      <p className="truncate text-xs text-muted">{cutText(text, MOST_LINE_CHARACTERS)}</p>
    </Tooltip>
  );
}

/** A press on a label focuses only native controls, so the code editor must be focused here. */
function focusEditor({ target }: MouseEvent) {
  const title = (target as Element).closest('label');
  const control = title && document.getElementById(title.htmlFor);
  control?.querySelector<HTMLElement>('[contenteditable=true]')?.focus();
}
