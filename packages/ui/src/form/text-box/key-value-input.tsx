import {
  KEY_VALUE_ADD_LABEL,
  keyValuePairsOf,
  removeKeyValueRowLabel,
  shownKeyValueRows,
  type KeyValuePairs,
  type KeyValueRow,
} from '@velmora/core/form/key-value-rows';
import { addToWrite } from '@velmora/hooks/shared/open-to-write';
import { useState } from 'react';
import { Icon } from '../../button/icon';
import { IconButton } from '../../button/icon-button';
import { TextInput } from './text-input';

export interface KeyValueInputProps {
  value: KeyValuePairs | undefined;
  /** `typedRows` also contains the incomplete rows. */
  onChange: (value: KeyValuePairs, typedRows: readonly KeyValueRow[]) => void;
  /** The rows to start with, from an earlier `onChange`. Without them, a new input only has the complete ones. */
  typedRows?: readonly KeyValueRow[];
  disabled?: boolean;
  keyPlaceholder?: string;
  valuePlaceholder?: string;
  addLabel?: string;
}

type DrawnRow = KeyValueRow & { id: string };

/**
 * Adds the ids that React uses as keys. A row keeps its id by its name, because a person may be typing in it while
 * another one adds or removes rows.
 */
const drawnRows = (rows: readonly KeyValueRow[], before: readonly DrawnRow[] = []): DrawnRow[] =>
  rows.map((row) => ({
    ...row,
    id: before.find(({ key }) => key.trim() === row.key)?.id ?? crypto.randomUUID(),
  }));

/** An input for pairs of keys and values, with one row for each. Incomplete rows are not reported. */
export function KeyValueInput({
  value,
  onChange,
  typedRows = [],
  disabled = false,
  keyPlaceholder = '名稱',
  valuePlaceholder = '值',
  addLabel = KEY_VALUE_ADD_LABEL,
}: KeyValueInputProps) {
  const [rows, setRows] = useState(() => drawnRows(shownKeyValueRows(value, typedRows)));
  const [held, setHeld] = useState(value);

  if (value !== held) {
    setHeld(value);
    const shown = shownKeyValueRows(value, rows);
    if (shown !== rows) setRows(drawnRows(shown, rows));
  }

  const report = (next: DrawnRow[]) => {
    setRows(next);
    onChange(keyValuePairsOf(next), next);
  };
  const change = (index: number, part: Partial<KeyValueRow>) =>
    report(rows.map((row, at) => (at === index ? { ...row, ...part } : row)));

  return (
    <div className="flex flex-col gap-1.5">
      {rows.map((row, index) => (
        <div key={row.id} className="flex items-center gap-1.5">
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
          onClick={({ currentTarget }) =>
            addToWrite(
              () => setRows([...rows, ...drawnRows([{ key: '', value: '' }])]),
              currentTarget.parentElement,
            )
          }
          className="flex cursor-pointer items-center justify-center gap-1 rounded-md border border-dashed border-edge py-1.5 text-xs text-muted transition-colors hover:bg-surface-hover hover:text-ink"
        >
          <Icon name="plus" />
          {addLabel}
        </button>
      )}
    </div>
  );
}
