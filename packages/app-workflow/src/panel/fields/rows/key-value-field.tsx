/*
 * Edits a map as a list of rows, kept in local state because the map cannot hold a row that has no
 * name yet. An edit goes through replace to save, which updates the rows and sends the map built
 * from them to onChange. When a different value comes in, the rows are worked out again from the
 * old rows, the value last seen and the new one. A row from the add button stays local until the
 * next save.
 */
import { cn } from '@velmora/core/look/cn';
import { showsRowTypes } from '@velmora/core/workflow/node-form/rows/key-value-fields';
import {
  keyValuePreview,
  keyValueRow,
  keyValueRowIds,
  keyValueRows,
  keyValueRowsAfter,
  keyValueValue,
  lacksItsName,
  withKeyValueRowType,
  type KeyValueRow,
} from '@velmora/core/workflow/node-form/rows/key-value-rows';
import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { useState } from 'react';
import { useReportHalfTyped } from '../box/half-typed';
import type { FieldProps } from '../field-props';
import { FieldRenderer } from '../field-renderer';
import { AddRowButton } from './add-row-button';
import { BESIDE_BOX_CLASS } from './group-field';
import { useFirstRows } from './use-first-rows';

/**
 * Rows with a name and a value. The field stores them itself, because the names are the keys of the saved map, and a
 * row without a name is not in it.
 */
export function KeyValueField({ field, value, onChange, values, preview, ...rest }: FieldProps) {
  const { disabled } = rest;
  // React calls the function once and keeps the result, itself a function that gives ids. Calling
  // it here would make React run that result as the initializer and store a single id.
  const [nextId] = useState(keyValueRowIds);
  const [rows, setRows] = useState<readonly KeyValueRow[]>(() => keyValueRows(value, nextId, field));
  const [seen, setSeen] = useState(value);
  // Runs during render, so React starts over with the new rows before drawing the children. On
  // that second pass seen equals value, which ends it. Object.is also treats NaN as equal to
  // itself, where !== would loop.
  if (!Object.is(value, seen)) {
    setSeen(value);
    setRows(keyValueRowsAfter(rows, seen, value, nextId, field));
  }

  // Looks at rows, not firstRows, so a row without its name counts even when it is not drawn.
  useReportHalfTyped(rows.some(lacksItsName) ? '' : null);

  // Both calls are needed: the map alone would lose the rows without a name, and the rows alone
  // would never reach the node.
  const save = (next: readonly KeyValueRow[]) => {
    setRows(next);
    onChange(keyValueValue(next, value, field));
  };
  // Matches by id, not by name, so two rows with the same name stay apart and a row keeps its
  // place and its inputs while it is renamed.
  const replace = (row: KeyValueRow) => save(rows.map((each) => (each.id === row.id ? row : each)));
  const showsTypes = showsRowTypes(field, values);
  const { firstRows, moreRows } = useFirstRows(rows);

  return (
    <div className="@container flex flex-col gap-3">
      {firstRows.map((row, at) => {
        // Null gives three columns: name, value and remove button. With a type field, a narrow
        // container has no room for four, so the value moves to a line of its own below.
        const typeField = showsTypes ? row.typeField : null;
        return (
          <div
            key={row.id}
            className={cn(
              'grid items-start gap-2 [&_label]:text-muted',
              typeField
                ? 'grid-cols-[1fr_1fr_auto] @sm:grid-cols-[25%_25%_1fr_auto]'
                : 'grid-cols-[40%_1fr_auto]',
            )}
          >
            {typeField && (
              <FieldRenderer
                field={typeField}
                value={row.type}
                disabled={disabled}
                onChange={(type) => replace(withKeyValueRowType(field, row, cellText(type)))}
              />
            )}
            <FieldRenderer
              field={row.nameField}
              value={row.name}
              disabled={disabled}
              onChange={(name) => replace({ ...row, name: cellText(name) })}
            />
            <div
              className={cn('min-w-0', typeField && 'order-last col-span-3 @sm:order-none @sm:col-span-1')}
            >
              <FieldRenderer
                {...rest}
                field={row.valueField}
                value={row.value}
                values={values}
                preview={keyValuePreview(preview, field, row)}
                onChange={(next) => replace({ ...row, value: next })}
              />
            </div>
            {!disabled && (
              <IconButton
                label={`移除第 ${at + 1} 列`}
                className={BESIDE_BOX_CLASS}
                onClick={() => save(rows.filter(({ id }) => id !== row.id))}
              >
                <Icon name="x" />
              </IconButton>
            )}
          </div>
        );
      })}
      {moreRows}
      {!disabled && !moreRows && (
        <AddRowButton label="新增一列" onClick={() => setRows([...rows, keyValueRow(field, nextId())])} />
      )}
    </div>
  );
}
