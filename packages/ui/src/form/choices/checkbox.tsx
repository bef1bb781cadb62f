import { cn } from '@velmora/core/look/cn';
import { Checkbox as KitCheckbox } from 'radix-ui';
import type { ComponentProps } from 'react';

const BOX_BASE_CLASS =
  'inline-flex size-4 shrink-0 items-center justify-center rounded-sm border bg-transparent text-white transition-colors';

const BOX_FREE_CLASS =
  'cursor-pointer border-edge data-[state=checked]:border-primary data-[state=checked]:bg-primary';

/** The checkbox is grey and not faded, because rows that disable their checkboxes are faded as a whole. */
const BOX_LOCKED_CLASS =
  'cursor-not-allowed border-gray-300 data-[state=checked]:border-gray-400 data-[state=checked]:bg-gray-400 dark:border-gray-700 dark:data-[state=checked]:border-gray-600 dark:data-[state=checked]:bg-gray-600';

const BOX_MIXED_CLASS = 'border-primary bg-primary';
const BOX_MIXED_LOCKED_CLASS = 'border-gray-400 bg-gray-400 dark:border-gray-600 dark:bg-gray-600';

export interface CheckboxProps extends Omit<
  ComponentProps<'button'>,
  'value' | 'defaultValue' | 'defaultChecked'
> {
  /** "mixed" means that only some of the items are checked, for example the rows under a select-all checkbox. */
  checked: boolean | 'mixed';
  onCheckedChange?: (checked: boolean) => void;
}

/** A checkbox. A press only calls `onCheckedChange`. The checkbox always shows `checked`. */
export function Checkbox({ checked, onCheckedChange, disabled = false, className, ...rest }: CheckboxProps) {
  const isMixed = checked === 'mixed';
  return (
    <KitCheckbox.Root
      {...rest}
      checked={isMixed ? 'indeterminate' : checked}
      onCheckedChange={(next) => onCheckedChange?.(next === true)}
      disabled={disabled}
      className={cn(
        BOX_BASE_CLASS,
        disabled ? BOX_LOCKED_CLASS : BOX_FREE_CLASS,
        isMixed && (disabled ? BOX_MIXED_LOCKED_CLASS : BOX_MIXED_CLASS),
        className,
      )}
    >
      {checked === true && <Tick />}
      {isMixed && (
        <span
          aria-hidden
          data-test="checkbox-mixed"
          className="pointer-events-none h-0.5 w-2 rounded-full bg-current"
        />
      )}
    </KitCheckbox.Root>
  );
}

function Tick() {
  return (
    <svg
      aria-hidden
      data-test="checkbox-tick"
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={3}
      strokeLinecap="round"
      strokeLinejoin="round"
      className="pointer-events-none size-3.5 shrink-0"
    >
      <path d="m4.5 12.75 6 6 9-13.5" />
    </svg>
  );
}
