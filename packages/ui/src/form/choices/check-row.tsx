import { cn } from '@velmora/core/look/cn';
import type { ComponentProps } from 'react';
import { Checkbox, type CheckboxProps } from './checkbox';

export interface CheckRowProps extends ComponentProps<'label'> {
  checked: CheckboxProps['checked'];
  onCheckedChange?: CheckboxProps['onCheckedChange'];
  disabled?: boolean;
  boxClassName?: string;
  /** The `data-*` attributes of the checkbox itself, which is the element that tests look for. */
  boxData?: Readonly<Record<`data-${string}`, string | number | boolean | undefined>>;
}

/** A row of a list with a checkbox. */
export function CheckRow({
  checked,
  onCheckedChange,
  disabled = false,
  boxClassName,
  boxData,
  className,
  children,
  ...rest
}: CheckRowProps) {
  return (
    <label
      {...rest}
      className={cn(
        'flex items-start gap-2.5 rounded-md px-2 py-1.5 text-sm transition-colors hover:bg-surface-hover',
        disabled ? 'cursor-default' : 'cursor-pointer',
        className,
      )}
    >
      <Checkbox
        {...boxData}
        checked={checked}
        onCheckedChange={onCheckedChange}
        disabled={disabled}
        className={cn('mt-0.5', boxClassName)}
      />
      <span className="min-w-0 flex-1">{children}</span>
    </label>
  );
}
