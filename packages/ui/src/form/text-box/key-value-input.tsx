import {
  KEY_VALUE_ADD_LABEL,
  keyValuePairsOf,
  keyValueRowsOf,
  removeKeyValueRowLabel,
  type KeyValuePairs,
  type KeyValueRow,
} from '@velmora/core/form/key-value-rows';
import { useState } from 'react';
import { Icon } from '../../button/icon';
import { IconButton } from '../../button/icon-button';
import { TextInput } from './text-input';

export interface KeyValueInputProps {
  value: KeyValuePairs | undefined;
  onChange: (value: KeyValuePairs) => void;
  disabled?: boolean;
  keyPlaceholder?: string;
  valuePlaceholder?: string;
  addLabel?: string;
}

/** Pairs of keys and values, one row each. What it reports leaves out rows that are still being written. */
export function KeyValueInput({
  value,
  onChange,
  disabled = false,
  keyPlaceholder = '名稱',
  valuePlaceholder = '值',
  addLabel = KEY_VALUE_ADD_LABEL,
}: KeyValueInputProps) {
  const [rows, setRows] = useState(() => keyValueRowsOf(value));
  const [held, setHeld] = useState(value);

  if (value !== held) {
    setHeld(value);
    if (JSON.stringify(value ?? null) !== JSON.stringify(keyValuePairsOf(rows)))
      setRows(keyValueRowsOf(value));
  }

  const report = (next: KeyValueRow[]) => {
    setRows(next);
    onChange(keyValuePairsOf(next));
  };
  const change = (index: number, part: Partial<KeyValueRow>) =>
    report(rows.map((row, at) => (at === index ? { ...row, ...part } : row)));

  return (
    <div className="flex flex-col gap-1.5">
      {rows.map((row, index) => (
        // A row has no name but its place: the same box goes on with the row that moves up into it.
        <div key={index} className="flex items-center gap-1.5">
          <TextInput
            type="text"
            value={row.key}
            onChange={(key) => change(index, { key: String(key) })}
            placeholder={keyPlaceholder}
            aria-label={keyPlaceholder}
            disabled={disabled}
            className="min-w-0 flex-1"
          />
          <TextInput
            type="text"
            value={row.value}
            onChange={(text) => change(index, { value: String(text) })}
            placeholder={valuePlaceholder}
            aria-label={valuePlaceholder}
            disabled={disabled}
            className="min-w-0 flex-[1.4]"
          />
          {!disabled && (
            <IconButton
              label={removeKeyValueRowLabel(index)}
              tone="danger"
              onClick={() => report(rows.filter((_, at) => at !== index))}
            >
              <Icon name="x" />
            </IconButton>
          )}
        </div>
      ))}
      {!disabled && (
        <button
          type="button"
          onClick={() => setRows([...rows, { key: '', value: '' }])}
          className="flex cursor-pointer items-center justify-center gap-1 rounded-md border border-dashed border-edge py-1.5 text-xs text-muted transition-colors hover:bg-surface-hover hover:text-ink"
        >
          <Icon name="plus" />
          {addLabel}
        </button>
      )}
    </div>
  );
}
