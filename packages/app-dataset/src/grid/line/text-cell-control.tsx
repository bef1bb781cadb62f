import { cn } from '@velmora/core/look/cn';
import { titleIsFilled } from '@velmora/core/custom-table/field/filled-value';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { keepOnWheel } from '@velmora/ui/form/text-box/keep-on-wheel';
import { pasteNumber } from '@velmora/ui/form/text-box/paste-number';
import type { ChangeEvent, KeyboardEvent, RefObject } from 'react';
import { CELL_BOX_CONTROL_CLASS, CELL_FLAGGED_CLASS } from './cell-looks';
import type { TextCellKind } from './text-cell';

export type TextControl = HTMLInputElement | HTMLTextAreaElement;

/**
 * A number needs the browser's own number input, which recognises invalid numbers. Any other text is easier to read in
 * an input that grows.
 */
const BOX_OF_KIND: Record<TextCellKind, { grows: boolean; keepsLineBreaks: boolean }> = {
  title: { grows: true, keepsLineBreaks: false },
  text: { grows: true, keepsLineBreaks: true },
  number: { grows: false, keepsLineBreaks: false },
  url: { grows: true, keepsLineBreaks: false },
  email: { grows: true, keepsLineBreaks: false },
  tel: { grows: true, keepsLineBreaks: false },
};

interface TextCellControlProps {
  ref: RefObject<TextControl | null>;
  kind: TextCellKind;
  label: string;
  placeholder: string;
  required: boolean;
  text: string;
  onType: (text: string, isValue: boolean) => void;
  onClose: () => void;
}

/** The input of an open text cell. */
export function TextCellControl(props: TextCellControlProps) {
  const { ref, kind, label, placeholder, required, text, onType, onClose } = props;
  const { grows, keepsLineBreaks } = BOX_OF_KIND[kind];
  const isFlagged = required && !titleIsFilled(text);

  const shared = {
    'aria-label': label,
    'data-test': isFlagged ? 'cell-required-flagged' : undefined,
    placeholder,
    value: text,
    className: cn(CELL_BOX_CONTROL_CLASS, isFlagged && CELL_FLAGGED_CLASS),
    onChange: ({ currentTarget: control }: ChangeEvent<TextControl>) =>
      onType(keepsLineBreaks ? control.value : withoutLineBreaks(control), !control.validity.badInput),
    onKeyDown(event: KeyboardEvent<TextControl>) {
      if (isImeKey(event.nativeEvent)) return;
      const isNewLine = event.key === 'Enter' && event.shiftKey;
      if (isNewLine && keepsLineBreaks) return;
      if (event.key !== 'Enter' && event.key !== 'Tab') return;
      event.preventDefault();
      if (!isNewLine) onClose();
    },
  };
  if (!grows) {
    return (
      <input
        {...shared}
        ref={ref as RefObject<HTMLInputElement>}
        type="number"
        step="any"
        onWheel={keepOnWheel}
        onPaste={pasteNumber}
      />
    );
  }
  return (
    <textarea
      {...shared}
      ref={ref as RefObject<HTMLTextAreaElement>}
      rows={1}
      // The height of eight lines and the padding.
      className={cn(shared.className, 'field-sizing-content max-h-43')}
    />
  );
}

/**
 * Changes pasted lines into one line. The browser moves the caret to the end when the text is replaced, so it is set
 * again.
 */
function withoutLineBreaks(control: TextControl): string {
  const { value, selectionStart } = control;
  if (!/[\r\n]/.test(value)) return value;
  control.value = value.replace(/\r\n|\r|\n/g, ' ');
  control.setSelectionRange(selectionStart, selectionStart);
  return control.value;
}
