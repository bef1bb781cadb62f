import { cn } from '@velmora/core/look/cn';
import { BOX_CLASS, BOX_IN_GROUP_CLASS } from '@velmora/core/form/box-look';
import { toNumberIfCan } from '@velmora/core/form/to-number-if-can';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { composeRefs } from 'radix-ui/internal';
import { useMemo, useState, type ComponentProps } from 'react';
import { useInInputGroup } from '../input-group';
import { keepOnWheel } from './keep-on-wheel';
import { pasteNumber } from './paste-number';

/**
 * A part of a group starts with half of the row and takes all remaining space. A long neighbour makes it narrower, but
 * never hides it.
 */
const IN_GROUP_CLASS = cn(BOX_IN_GROUP_CLASS, 'w-auto min-w-0 grow basis-1/2');

export interface TextInputProps extends Omit<ComponentProps<'input'>, 'value' | 'defaultValue' | 'onChange'> {
  value?: string | number | null;
  onChange?: (value: string | number) => void;
  /** Reports the text without spaces at its ends. */
  trim?: boolean;
  /** Reports a number if the text is one. For an empty input, it still reports an empty text. */
  number?: boolean;
}

/**
 * A text input with one line. It shows the text as it was typed, even if it reports something shorter: "1." is reported
 * as 1, but the person may be typing "1.5". A new `value` replaces the text only if it differs from what the input has
 * just reported.
 */
export function TextInput({
  value,
  onChange,
  trim = false,
  number = false,
  className,
  ref,
  onKeyDown,
  ...rest
}: TextInputProps) {
  const [element, setElement] = useState<HTMLInputElement | null>(null);
  const [words, setWords] = useState(() => textOf(value));
  const [held, setHeld] = useState(value);
  const isCell = useInInputGroup(element);
  const inputRef = useMemo(() => composeRefs(ref, setElement), [ref]);

  const modelOf = (typed: string) => {
    const text = trim ? typed.trim() : typed;
    return number ? toNumberIfCan(text) : text;
  };

  if (!Object.is(value, held)) {
    setHeld(value);
    if (!Object.is(modelOf(words), value)) setWords(textOf(value));
  }

  return (
    <input
      onWheel={keepOnWheel}
      onPaste={pasteNumber}
      {...rest}
      ref={inputRef}
      value={words}
      onKeyDown={(event) => {
        onKeyDown?.(event);
        // The browser clears a search input at Escape, even if that only ends a composition.
        if (event.key === 'Escape' && isImeKey(event.nativeEvent)) event.preventDefault();
      }}
      onChange={(event) => {
        const typed = event.currentTarget.value;
        const model = modelOf(typed);
        setWords(typed);
        setHeld(model);
        onChange?.(model);
      }}
      className={cn(isCell ? IN_GROUP_CLASS : BOX_CLASS, className)}
    />
  );
}

function textOf(value: string | number | null | undefined): string {
  return value == null ? '' : String(value);
}
