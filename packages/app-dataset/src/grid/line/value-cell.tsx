/*
 * Shows one value of a row and hands changes to the handlers of the line. `ValueCell` first
 * settles which field definition the cell works with, then gives plain text to `TypedValue` and
 * every other kind to `FieldValue`. Which cell is open is kept in the shared `cellEdit` store, so
 * a cell only asks whether its own name is the open one.
 */
import { useFieldInUse } from '@velmora/app-shared/custom-table/field-input/use-field-in-use';
import { FieldInput } from '@velmora/app-shared/custom-table/field-input/field-input';
import { cn } from '@velmora/core/look/cn';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { fieldInputKind } from '@velmora/core/custom-table/field-input/field-input-kind';
import { oneValueOf, textInputType, typedValue } from '@velmora/core/custom-table/field-input/typed-values';
import type { FieldAffix } from '@velmora/core/custom-table/field-layout/field-affix';
import { offersWrap } from '@velmora/core/dataset/columns/column-wrap';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { cellName } from '@velmora/core/dataset/grid/cell-name';
import { cellIsReadonly, cellIsStoredEmpty, storedValueOf } from '@velmora/core/dataset/grid/cell-rules';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import { useCellResetCount } from '@velmora/hooks/dataset/cells/cell-saves';
import { useCallback, type ReactNode } from 'react';
import { useStore } from 'zustand';
import type { LineHandlers, LineLayout } from '../row-grid-props';
import {
  CELL_CUT_CLASS,
  CELL_FLAGGED_CLASS,
  CELL_SIDE_CLASS,
  CELL_SIDES_CLASS,
  FLAT_CELL_CLASS,
} from './cell-looks';
import { TextCell } from './text-cell';

interface ValueCellProps {
  row: CustomDataRow;
  column: GridColumn;
  layout: LineLayout;
  handlers: LineHandlers;
}

/** The cell of 標題 or of a field. */
export function ValueCell({ row, column: newest, layout, handlers }: ValueCellProps) {
  const { cellSaves, cellEdit } = layout;
  // The selector yields a boolean, so opening some other cell does not render this one again.
  const isTyping = useStore(cellEdit, ({ open }) => open?.name === cellName(row.id, newest.id));
  const { field, props: focus } = useFieldInUse(newest.field, isTyping);
  // The hook may give back another field object than the newest one. The copy makes the value, the
  // rules and the input below all work with that same field.
  const column = field === newest.field ? newest : { ...newest, field };
  const value = storedValueOf(column, row);
  // This is the key of the cell: when the count changes, React drops the element with the state of
  // its inputs and mounts a new one.
  const resetCount = useCellResetCount(cellSaves, row.id, column.id);
  const kind = field ? fieldInputKind(field) : 'text';
  const isText = kind === 'text';
  // Text is left out here, because `TextCell` gets its own `wrap`.
  const isCut = !isText && offersWrap(column) && !layout.wrapped.has(column.id);
  // A name, such as that of the row's author, always has one line, or a long one would make the row taller.
  const isName = kind === 'system';
  const isFlagged = cellIsStoredEmpty(column, row);
  const props = { row, column, layout, handlers, value };

  const cell = (
    <div
      key={resetCount}
      {...focus}
      data-test={isFlagged ? 'cell-required-flagged' : undefined}
      // With this, a press anywhere in the cell shows the whole value, and every choice of a 選項 field.
      tabIndex={isCut || isName || kind === 'multi-select' ? -1 : undefined}
      className={cn(FLAT_CELL_CLASS, isCut && CELL_CUT_CLASS, isFlagged && CELL_FLAGGED_CLASS)}
    >
      {isText ? (
        <TypedValue {...props} isFlagged={isFlagged} />
      ) : (
        <FieldValue {...props} isCut={isCut || isName} />
      )}
    </div>
  );
  // A multiple field gets its affix through `FieldInput`, so it needs no sides here.
  if (!column.affix || field?.is_multiple) return cell;
  return (
    <CellSides affix={column.affix} shown={!isEmpty(value)}>
      {cell}
    </CellSides>
  );
}

interface CellValueProps extends ValueCellProps {
  value: unknown;
}

/**
 * Also serves the title, which is the column without a field: its text goes unconverted to
 * `onTitleChange`, while a field's text passes through `typedValue` first.
 */
function TypedValue({
  row,
  column,
  layout,
  handlers,
  value,
  isFlagged,
}: CellValueProps & { isFlagged: boolean }) {
  const { field } = column;
  return (
    <TextCell
      edit={layout.cellEdit}
      name={cellName(row.id, column.id)}
      text={oneValueOf(value)}
      kind={field ? textInputType(field) : 'title'}
      label={column.label}
      placeholder={field ? undefined : GRID_WORDS.untitled}
      readonly={cellIsReadonly(row, column, layout.readonly)}
      wrap={layout.wrapped.has(column.id)}
      required={column.required === true && !isFlagged}
      onChange={(text) => {
        if (field) handlers.onCellChange(row, field.id, typedValue(field, text), field);
        else handlers.onTitleChange(row, text);
      }}
    />
  );
}

function FieldValue({ row, column, layout, handlers, value, isCut }: CellValueProps & { isCut: boolean }) {
  // The cast holds because a column without a field has the kind 'text' in `ValueCell` and never
  // comes here.
  const field = column.field as CustomTableField;
  const change = useCallback(
    (next: unknown) => handlers.onCellChange(row, field.id, next, field),
    [handlers, row, field],
  );
  // A field without an entry in `fieldWidths` counts as 'third', so it is not `wide`.
  return (
    <FieldInput
      field={field}
      value={value ?? null}
      readonly={cellIsReadonly(row, column, layout.readonly)}
      inGrid
      cut={isCut}
      wide={(layout.fieldWidths.get(field.id) ?? 'third') !== 'third'}
      affix={field.is_multiple ? column.affix : null}
      editableOptions={row.option_access?.[field.id]}
      onChange={change}
    />
  );
}

interface CellSidesProps {
  affix: FieldAffix;
  /**
   * False if the cell is empty. The row is still passed, because a cell that is mounted again would lose its open
   * input.
   */
  shown: boolean;
  children: ReactNode;
}

/**
 * A hidden side still leaves `false` in its slot, so `children` keep their position and React does
 * not mount them again when the first value appears.
 */
function CellSides({ affix: { prefix, suffix }, shown, children }: CellSidesProps) {
  return (
    <div className={CELL_SIDES_CLASS}>
      {shown && prefix !== null && <Side>{prefix}</Side>}
      {children}
      {shown && suffix !== null && <Side>{suffix}</Side>}
    </div>
  );
}

const Side = ({ children }: { children: ReactNode }) => (
  <span data-test="field-affix-text" className={CELL_SIDE_CLASS}>
    {children}
  </span>
);

/**
 * 0 and false are values, so a stored 0 keeps its affix, while an empty list hides it.
 */
const isEmpty = (value: unknown) =>
  value === null || value === undefined || value === '' || (Array.isArray(value) && value.length === 0);
