import { cn } from '@velmora/core/look/cn';
import { Slider as KitSlider } from 'radix-ui';
import type { ComponentProps } from 'react';

export interface SliderProps extends Omit<ComponentProps<'span'>, 'onChange' | 'children'> {
  value: number;
  /** Called at every move. */
  onChange: (value: number) => void;
  min: number;
  max: number;
  step?: number;
  label?: string;
}

/** A slider for a number. A value outside of the range is shown at the nearest end, but not changed. */
export function Slider({ value, onChange, min, max, step = 1, label, className, ...rest }: SliderProps) {
  return (
    <KitSlider.Root
      value={[Math.min(Math.max(value, min), max)]}
      onValueChange={([next]) => next !== undefined && onChange(next)}
      min={min}
      max={max}
      step={step}
      className={cn('relative flex h-4 w-full touch-none items-center select-none', className)}
    >
      <KitSlider.Track className="h-1 grow rounded-sm bg-gray-300 dark:bg-gray-700" />
      <KitSlider.Thumb
        {...rest}
        aria-label={label ?? rest['aria-label']}
        className="block size-4 cursor-pointer rounded-full bg-primary"
      />
    </KitSlider.Root>
  );
}
