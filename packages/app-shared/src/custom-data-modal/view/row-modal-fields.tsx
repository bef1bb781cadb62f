/*
 * Lays out a group of fields in a grid and gives each one its name, its required mark and its
 * input. RowModalFields picks the value of each cell out of `values` and passes it to a FieldCell.
 * Both are memoized, so a change of one value renders the group again but only the one cell whose
 * props differ. This works only while the owner keeps the same cell objects and the same onChange
 * between renders.
 */
import { cn } from '@velmora/core/look/cn';
import type { FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import {
  ROW_MODAL_GRID_CLASS,
  ROW_MODAL_SPAN_CLASS,
} from '@velmora/core/custom-table/field-layout/row-modal-grid';
import type { RowModalCell } from '@velmora/core/custom-table/field-layout/row-layout';
import { RequiredMark } from '@velmora/ui/form/required-mark';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { memo } from 'react';
import { FieldInput } from '../../custom-table/field-input/field-input';

const PLACEMENT_CLASS = { above: 'pt-2 pb-6', below: 'pt-6', only: 'pt-2' };

export interface RowModalFieldsProps {
  /** Only cells whose objects have changed are rendered again. */
  cells: readonly RowModalCell[];
  values: FieldValues;
  /**
   * This makes the whole group read-only. If it is false, each cell still decides for itself.
   */
  readonly?: boolean;
  /** Whether the fields are above or below the row's body. "only" means that the body is not shown. */
  placement: keyof typeof PLACEMENT_CLASS;
  /**
   * A new function at each render would make all the cells render again.
   */
  onChange: (fieldId: number, value: unknown) => void;
}

/** A group of a row's fields. */
export const RowModalFields = memo(function RowModalFields({
  cells,
  values,
  readonly = false,
  placement,
  onChange,
}: RowModalFieldsProps) {
  return (
    <TooltipBox>
      <div
        data-test={`row-fields-${placement}`}
        // With `isolate`, the browser need not paint the fields again for each keystroke in the title.
        className={cn(
          ROW_MODAL_GRID_CLASS,
          'isolate gap-x-4 gap-y-3 pl-(--editor-gutter,--spacing(12))',
          PLACEMENT_CLASS[placement],
        )}
      >
        {cells.map((cell) => (
          <FieldCell
            key={cell.field.id}
            cell={cell}
            value={values[cell.field.id] ?? null}
            readonly={readonly || cell.readonly}
            onChange={onChange}
          />
        ))}
      </div>
    </TooltipBox>
  );
});

/**
 * Here `readonly` is required, because the group has already joined its own setting with that of
 * the cell.
 */
interface FieldCellProps extends Required<Pick<RowModalFieldsProps, 'readonly' | 'onChange'>> {
  cell: RowModalCell;
  /**
   * Null if the row has no value for the field, so the input never gets undefined.
   */
  value: unknown;
}

/**
 * The change handler adds the field's id to what the input reports. The group can so share one
 * onChange among its cells instead of making a new function for each, which would defeat the memo.
 * The mark data-required-flagged is what focusFirstFlagged searches for, so its token must have
 * the same form as the names in `flagged`.
 */
const FieldCell = memo(function FieldCell({ cell, value, readonly, onChange }: FieldCellProps) {
  const { field, width, affix, required, flagged, editableOptions } = cell;
  return (
    <div data-test="row-field" className={cn('flex min-w-0 flex-col gap-1', ROW_MODAL_SPAN_CLASS[width])}>
      <div className="flex items-center gap-1 text-xs/5 text-muted">
        <span data-tip={field.name} className="truncate">
          {field.name}
        </span>
        {required && <RequiredMark />}
      </div>
      <div
        data-required-flagged={flagged ? fieldTokenOf(field.id) : undefined}
        className={cn(flagged && 'rounded-md ring-2 ring-danger')}
      >
        <FieldInput
          field={field}
          value={value}
          readonly={readonly}
          editableOptions={editableOptions}
          wide={width !== 'third'}
          affix={affix}
          onChange={(...next) => onChange(field.id, ...next)}
        />
      </div>
    </div>
  );
});
