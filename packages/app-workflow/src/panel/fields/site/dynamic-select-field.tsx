/*
 * Renders a select whose options are read through `useFieldOptions`, with a button that reads them
 * again. The saved value and the options' values both pass through `choiceOf` with the field's
 * `numeric`, so that they can be compared in the same form. Below the select stand the error of a
 * failed read and a note on why there may be nothing to choose.
 */
import { offersClear, shownChoice } from '@velmora/core/workflow/node-form/choices/saved-choice';
import { choicesWaitNote } from '@velmora/core/workflow/node-form/choices/site-choices';
import { choiceOf, dynamicEmptyNote } from '@velmora/core/workflow/node-form/field-values';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useContext } from 'react';
import { useFieldId } from '../field-id';
import { FieldLabelsContext } from '../field-labels-context';
import type { FieldProps } from '../field-props';
import { useFieldOptions } from './use-field-options';

/** Chooses one of the options that the site has for the open workflow. */
export function DynamicSelectField(props: FieldProps) {
  const { field, value, onChange, values, disabled } = props;
  // The hook derives the parameters of the read from `values`, so a change in a field that this
  // one depends on can lead to other options.
  const { options, loading, error, unread, reload } = useFieldOptions(props);
  const labels = useContext(FieldLabelsContext);
  // Null stands for no choice from here on. It is kept away from `choiceOf` below and reaches the
  // select as null.
  const shown = shownChoice(value, field) ?? null;
  // This note comes first: the note about an empty list is used only if this one is an empty text.
  const waitNote = choicesWaitNote(field, values, labels);
  const note =
    waitNote || dynamicEmptyNote(field, { isReading: loading, error, choiceCount: options.length });

  return (
    <div className="flex flex-col gap-1.5">
      <div className="flex items-center gap-1">
        <div className="min-w-0 grow">
          <SelectGroup
            id={useFieldId(field)}
            aria-label={field.label}
            value={shown === null ? null : choiceOf(shown, field.numeric)}
            options={options.map((option) => ({ ...option, value: choiceOf(option.value, field.numeric) }))}
            placeholder={unread}
            clearable={offersClear(value, field)}
            disabled={disabled || loading}
            onChange={onChange}
          />
        </div>
        <Tooltip content="重新載入選項">
          <IconButton label="重新載入選項" disabled={loading} onClick={reload}>
            <Icon name="refresh" />
          </IconButton>
        </Tooltip>
      </div>
      {error !== '' && (
        <StatusText tone="error" size="xs">
          {error}
        </StatusText>
      )}
      {note !== '' && <StatusText size="xs">{note}</StatusText>}
    </div>
  );
}
