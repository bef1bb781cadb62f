import { cn } from '@velmora/core/look/cn';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import {
  keepsLineBreaks,
  oneValueOf,
  textInputType,
  typedValue,
} from '@velmora/core/custom-table/field-input/typed-values';
import { BOX_CLASS, BOX_IN_GROUP_CLASS } from '@velmora/core/form/box-look';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { keepOnWheel } from '@velmora/ui/form/text-box/keep-on-wheel';
import { pasteNumber } from '@velmora/ui/form/text-box/paste-number';
import { useLayoutEffect, useRef, useState, type KeyboardEvent, type RefObject } from 'react';
import type { FieldKindProps } from '../field-input-props';
import { keepTypedWords, type TextBoxElement, type TypedWords } from './typed-words';

interface TextBoxProps {
  field: CustomTableField;
  /** The stored value as text. */
  text: string;
  inGroup?: boolean;
  /** Called with the new value when the person presses Enter or leaves the input. */
  onChange: FieldKindProps['onChange'];
}

/** The typed text is only in the DOM and not in React state, so a keystroke renders nothing again. */
export function TextBox({ field, text, inGroup = false, onChange }: TextBoxProps) {
  const box = useRef<TextBoxElement>(null);
  const typed = useRef<TypedWords>(null);
  const [firstText] = useState(text);
  const latest = useLatest({ field, onChange });

  useLayoutEffect(() => {
    const words = keepTypedWords(box.current!, (finished) => {
      const { field: fieldNow, onChange: report } = latest.read();
      const value = typedValue(fieldNow, finished);
      report(value);
      return oneValueOf(value);
    });
    typed.current = words;
    return () => {
      // The browser sends no `change` event for an input that is removed.
      words.finish();
      words.stop();
    };
  }, [latest]);

  useLayoutEffect(() => typed.current?.follow(text), [text]);

  const shared = {
    defaultValue: firstText,
    'aria-label': field.name,
    className: cn(inGroup ? [BOX_IN_GROUP_CLASS, 'min-w-0 grow basis-1/2'] : BOX_CLASS),
  };
  if (!keepsLineBreaks(field)) {
    return (
      <input
        {...shared}
        ref={box as RefObject<HTMLInputElement>}
        type={textInputType(field)}
        step="any"
        onWheel={keepOnWheel}
        onPaste={pasteNumber}
      />
    );
  }
  return (
    <textarea
      {...shared}
      ref={box as RefObject<HTMLTextAreaElement>}
      rows={1}
      className={cn(shared.className, 'block field-sizing-content max-h-60 resize-none')}
      // As in a grid cell, Enter finishes the value, and Shift+Enter starts a new line.
      onKeyDown={(event: KeyboardEvent) => {
        if (event.key !== 'Enter' || event.shiftKey || isImeKey(event.nativeEvent)) return;
        event.preventDefault();
        typed.current?.finish();
      }}
    />
  );
}
