import { cn } from '@velmora/core/look/cn';
import { drawnText, fitsInBox } from '@velmora/core/custom-table/field-input/long-text';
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
  /** Tells the cell from all others of the grid. */
  name: string;
  text: string;
  kind: TextCellKind;
  label: string;
  placeholder?: string;
  readonly: boolean;
  wrap: boolean;
  /** An empty box gets the red ring. */
  required: boolean;
  onChange: (text: string) => void;
}

/**
 * A cell whose value is typed. It shows plain words, and a press opens a box over it: a grid with a box in every cell
 * would draw slowly, and each line keeps the height of its own words.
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
  // A box that is open stays through a moment offline, with the words in it.
  if ((readonly && draft === null) || !fitsInBox(text)) {
    return (
      <div data-test="cell-face" className={cn(CELL_FACE_CLASS, readonly && CELL_FACE_LOCKED_CLASS)}>
        {words}
      </div>
    );
  }

  const close = () => {
    // A number box has no value for words that are no number: the stored one stays.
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

/** A cell that is cut shows its first line. The others would be laid out for nothing. */
export const shownText = (text: string, wrap: boolean): string =>
  drawnText(wrap ? text : text.split('\n', 1)[0]!);

function focusAtEnd(control: TextControl | null): void {
  if (!control) return;
  control.focus();
  // The browser gives no access to the caret of a number box.
  if (control.type === 'number') return;
  control.setSelectionRange(control.value.length, control.value.length);
}
