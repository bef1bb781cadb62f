/*
 * Renders a locator, which is a mode together with a value. In list mode the item is picked in a
 * select, and a search box below it narrows the options that the site returns. In the other modes
 * a `FieldRenderer` takes the value as typed. Typed words go to `words` at once and to `search`
 * after a pause, and `search` is a parameter of the read. Each change is saved as a whole locator
 * made by `locatorValue`.
 */
import { failedRead, loadedRead } from '@velmora/core/async/read';
import { NO_MATCHING_OPTION } from '@velmora/core/form/option-search';
import { toVisibleText } from '@velmora/core/text/visible-text';
import {
  LIST_MODE,
  locatorBoxField,
  locatorPreview,
  locatorValue,
  locatorValueOf,
} from '@velmora/core/workflow/node-form/choices/locator-value';
import { useTypingPause } from '@velmora/hooks/shared/use-typing-pause';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useState } from 'react';
import type { FieldProps } from '../field-props';
import { FieldRenderer } from '../field-renderer';
import { useFieldOptions } from './use-field-options';

/** Chooses one item from a list that the site searches, or by typing its id or name. */
export function ResourceLocatorField(props: FieldProps) {
  const { field, value, onChange, preview, ...rest } = props;
  const { disabled } = rest;
  // `value` may be something other than a locator, such as an Expression as plain text, so the
  // code below uses only `held`.
  const held = locatorValueOf(value);
  const isList = held.mode === LIST_MODE;
  const [words, setWords] = useState('');
  const [search, setSearch] = useState('');
  const pause = useTypingPause(setSearch);
  // Hooks must run in each render, so the options are read through this call in the typing modes
  // too, and its error is shown there as well.
  const { options, loading, error, unread, reload } = useFieldOptions(props, { search });

  // The results of a search may lack the picked one, which must not look as if nothing was picked.
  const picked = options.find(({ value: each }) => String(each) === held.value);
  const [lastPicked, setLastPicked] = useState(picked);
  // This runs while rendering and ends when the next render finds the same object. The objects in
  // `options` must therefore stay the same between renders, or React would stop with an error
  // about too many renders.
  if (picked && picked !== lastPicked) setLastPicked(picked);
  // The remembered option counts only while it is still the saved one. If '7' was remembered and
  // the value is now '9', its label is not shown.
  const isKnown = lastPicked !== undefined && String(lastPicked.value) === held.value;

  // A new mode is saved without a value, and the `key` gives each typing mode a fresh box. The
  // note about no matches needs `search` to equal `words`: after a search for "ab", typing "abc"
  // hides it until "abc" has been searched.
  return (
    <div className="flex flex-col gap-1.5">
      <div className="flex items-center gap-2">
        <div className={isList ? 'w-1/3 min-w-0 shrink-0' : 'min-w-0 grow'}>
          <SelectGroup
            aria-label="資源指定模式"
            value={held.mode}
            options={field.modes}
            disabled={disabled}
            onChange={(mode) => onChange(locatorValue(String(mode)))}
          />
        </div>
        {isList && (
          <div className="min-w-0 grow">
            <SelectGroup
              aria-label={field.label}
              value={held.value}
              options={options.map((option) => ({ ...option, value: String(option.value) }))}
              placeholder={unread ?? (isKnown ? toVisibleText(lastPicked.label) : undefined)}
              clearable
              disabled={disabled || loading}
              onChange={(next) => onChange(locatorValue(LIST_MODE, next))}
            />
          </div>
        )}
      </div>
      {isList ? (
        <TextInput
          type="search"
          aria-label="搜尋"
          placeholder={field.searchPlaceholder}
          value={words}
          onChange={(typed) => {
            setWords(String(typed));
            pause.typed(String(typed));
          }}
        />
      ) : (
        <FieldRenderer
          {...rest}
          key={held.mode}
          field={locatorBoxField(field, held.mode)}
          value={held.value}
          preview={locatorPreview(preview, field, held)}
          onChange={(next) => onChange(locatorValue(held.mode, next))}
        />
      )}
      {!loading && (
        <ReadLine
          read={error === '' ? loadedRead(options) : failedRead(error, reload)}
          none={isList && search !== '' && search === words ? NO_MATCHING_OPTION : null}
          size="xs"
        />
      )}
    </div>
  );
}
