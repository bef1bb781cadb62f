/*
 * Draws a wrapping row of pills on top of the Radix radio group. The caller owns the picked value:
 * a pick goes out through `onValueChange`, and another pill looks picked only once the new `value`
 * comes back as a prop.
 */
import { cn } from '@velmora/core/look/cn';
import { PILL_BASE_CLASS, PILL_OFF_CLASS, PILL_ON_CLASS } from '@velmora/core/form/pill-look';
import { RadioGroup as KitRadioGroup } from 'radix-ui';
import { PILL_LOCKED_CLASS, PILL_ROW_CLASS, PillFrame, pillLabel, type PillOption } from './pill-option';
import { RadioItem } from './radio-item';

export interface RadioGroupProps {
  value: string;
  onValueChange: (value: string) => void;
  /**
   * Their values must differ, because each one is a React key and is compared with the group's
   * `value`.
   */
  options: readonly PillOption[];
  disabled?: boolean;
  'aria-label'?: string;
  'data-test'?: string;
}

/** A row of options of which exactly one is picked. */
export function RadioGroup({
  value,
  onValueChange,
  options,
  disabled = false,
  'aria-label': label,
  'data-test': testId,
}: RadioGroupProps) {
  return (
    <KitRadioGroup.Root
      value={value}
      onValueChange={onValueChange}
      disabled={disabled}
      aria-label={label}
      data-test={testId}
      className={PILL_ROW_CLASS}
    >
      {options.map((option) => {
        // Radix passes the group's `disabled` on to its items by itself, but the frame's cursor
        // and the pill's classes must be told of either reason.
        const isLocked = disabled || !!option.disabled;
        return (
          <PillFrame key={option.value} tooltip={option.tooltip} isLocked={isLocked}>
            <RadioItem
              value={option.value}
              disabled={option.disabled}
              data-test={option.dataTest}
              className={cn(
                PILL_BASE_CLASS,
                option.value === value ? PILL_ON_CLASS : PILL_OFF_CLASS,
                isLocked ? PILL_LOCKED_CLASS : 'cursor-pointer',
              )}
            >
              {pillLabel(option)}
            </RadioItem>
          </PillFrame>
        );
      })}
    </KitRadioGroup.Root>
  );
}
