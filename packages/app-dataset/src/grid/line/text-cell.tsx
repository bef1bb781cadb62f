import { cn } from '@velmora/core/look/cn';
import { drawnText } from '@velmora/core/custom-table/field-input/long-text';
import type { TextInputType } from '@velmora/core/custom-table/field-input/typed-values';
import { useCellDraft, type CellEdit } from '@velmora/hooks/dataset/cells/cell-edit';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { FloatingEditBox } from '@velmora/ui/form/text-box/floating-edit-box';
import { useRef } from 'react';
import {
  CELL_FACE_CLASS,
  CELL_FACE_LOCKED_CLASS,
  CELL_PLACEHOLDER_CLASS,
  CELL_TEXT_CUT_CLASS,
  CELL_TEXT_WRAPPED_CLASS,
} from './cell-looks';
import { TextCellControl, type TextControl } from './text-cell-control';

export type TextCellKind = 'title' | TextInputType;

export interface TextCellProps {
  edit: CellEdit;
  /** Identifies the cell in the grid. */
  name: string;
  text: string;
  kind: TextCellKind;
  label: string;
  placeholder?: string;
  readonly: boolean;
  wrap: boolean;
  /** True if an empty input must have a red outline. */
  required: boolean;
  onChange: (text: string) => void;
}

/**
 * A cell whose value is typed. It shows plain text, and a press opens an input above it. A grid with an input in every
 * cell would be slow, and the height of each line depends on its text.
 */
export function TextCell({ edit, name, ...cell }: TextCellProps) {
  const { text, kind, label, placeholder = '', readonly, wrap, required, onChange } = cell;
  const draft = useCellDraft(edit, name);
  const control = useRef<TextControl>(null);
  const latestOnChange = useLatest(onChange);

  const words = (
    <span
      data-test="cell-text"
      className={cn(
        wrap ? CELL_TEXT_WRAPPED_CLASS : CELL_TEXT_CUT_CLASS,
        text === '' && CELL_PLACEHOLDER_CLASS,
      )}
    >
      {text === '' ? placeholder : shownText(text, wrap)}
    </span>
  );
  // If the connection is lost for a moment, an open input stays, with its text.
  if (readonly && draft === null) {
    return (
      <div data-test="cell-face" className={cn(CELL_FACE_CLASS, readonly && CELL_FACE_LOCKED_CLASS)}>
        {words}
      </div>
    );
  }

  const close = () => {
    // A number input returns no value for an invalid number, so the stored value is kept.
    if (control.current?.validity.badInput) edit.getState().discard();
    else edit.getState().close();
  };
  return (
    <FloatingEditBox
      open={draft !== null}
      onOpenChange={(open) => {
        if (open) edit.getState().start(name, text, (typed) => latestOnChange.read()(typed));
        else close();
      }}
      onOpenAutoFocus={(event) => {
        event.preventDefault();
        focusAtEnd(control.current);
      }}
      label={label}
      testId="cell-editor"
      anchor={(face) => face.closest('td')!}
      face={
        <button
          type="button"
          data-test="cell-face"
          aria-label={text === '' ? label : undefined}
          className={cn(CELL_FACE_CLASS, 'cursor-text')}
        >
          {words}
        </button>
      }
    >
      <TextCellControl
        ref={control}
        kind={kind}
        label={label}
        placeholder={placeholder}
        required={required}
        text={draft ?? ''}
        onType={edit.getState().type}
        onClose={close}
      />
    </FloatingEditBox>
  );
}

/** Returns only the first line if the cell does not wrap, so that the others need no layout. */
const shownText = (text: string, wrap: boolean): string => drawnText(wrap ? text : text.split('\n', 1)[0]!);

function focusAtEnd(control: TextControl | null): void {
  if (!control) return;
  // Browsers give no access to the caret of a number input.
  if (control.type !== 'number') control.setSelectionRange(control.value.length, control.value.length);
  // This scrolls a long text to the caret.
  control.focus();
}
