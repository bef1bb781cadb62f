import { cn } from '@velmora/core/look/cn';
import {
  PILL_BASE_CLASS,
  PILL_OFF_CLASS,
  PILL_ON_CLASS,
  PILL_TINTED_CLASS,
} from '@velmora/core/form/pill-look';
import { useState } from 'react';
import { MoreButton } from '../more-button';
import { useDrawnCount } from '../use-drawn-count';
import { PILL_LOCKED_CLASS, PILL_ROW_CLASS, PillFrame, pillLabel, type PillOption } from './pill-option';

export interface CheckboxGroupOption extends PillOption {
  /** The colours of this option while it is picked. */
  activeClass?: string;
}

export interface CheckboxGroupProps {
  value: readonly string[];
  /** Called with the values in the order in which they were picked. */
  onValueChange: (value: string[]) => void;
  options: readonly CheckboxGroupOption[];
  disabled?: boolean;
  'aria-label'?: string;
}

/** A row of options, of which any number can be picked. Of a long list, only the first and the picked ones are shown. */
export function CheckboxGroup({
  value,
  onValueChange,
  options,
  disabled = false,
  'aria-label': label,
}: CheckboxGroupProps) {
  const { drawnCount, drawMore } = useDrawnCount(options.length);
  // An option stays where it is after the person has removed its check mark.
  const [pickedAtFirst] = useState(value);
  const drawn = options.filter(
    (option, at) => at < drawnCount || value.includes(option.value) || pickedAtFirst.includes(option.value),
  );
  return (
    <div role="group" aria-label={label} className={PILL_ROW_CLASS}>
      {drawn.map((option) => {
        const isPicked = value.includes(option.value);
        const isLocked = disabled || !!option.disabled;
        const others = () => value.filter((picked) => picked !== option.value);
        return (
          <PillFrame key={option.value} tooltip={option.tooltip} isLocked={isLocked}>
            <button
              type="button"
              role="checkbox"
              aria-checked={isPicked}
              onClick={() => onValueChange(isPicked ? others() : [...value, option.value])}
              disabled={isLocked}
              data-test={option.dataTest}
              className={cn(
                PILL_BASE_CLASS,
                isPicked
                  ? option.activeClass
                    ? [PILL_TINTED_CLASS, option.activeClass]
                    : PILL_ON_CLASS
                  : PILL_OFF_CLASS,
                isLocked ? PILL_LOCKED_CLASS : 'cursor-pointer',
              )}
            >
              {pillLabel(option)}
            </button>
          </PillFrame>
        );
      })}
      {options.length > drawn.length && (
        <MoreButton left={options.length - drawn.length} onPress={drawMore} />
      )}
    </div>
  );
}
