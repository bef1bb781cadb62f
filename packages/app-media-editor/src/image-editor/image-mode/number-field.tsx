import { isComposingChange } from '@velmora/core/web/keyboard/is-composing-change';
import type { ChangeEvent } from 'react';
import { ToolbarNumberInput } from '../parts/toolbar-number-input';
import { useNumberDraft } from '../parts/use-number-draft';

export interface NumberFieldProps {
  label: string;
  value: number;
  min: number;
  max: number;
  onValue(value: number): void;
}

/** Reports every typed number, even outside the range. An empty input and a negative number count as 0. */
export function NumberField({ label, value, min, max, onValue }: NumberFieldProps) {
  const { draft, setDraft, reset } = useNumberDraft(value);
  const type = (event: ChangeEvent<HTMLInputElement>) => {
    const typed = event.target.value;
    setDraft(typed);
    // While a number is being composed, the browser returns an empty value.
    if (typed === '' && isComposingChange(event)) return;
    onValue(Math.max(0, Number(typed)));
  };

  return (
    <span className="flex shrink-0 items-center gap-1 text-xs text-muted">
      <ToolbarNumberInput
        aria-label={label}
        min={min}
        max={max}
        value={draft}
        onChange={type}
        onBlur={reset}
        className="w-10"
      />
      px
    </span>
  );
}
