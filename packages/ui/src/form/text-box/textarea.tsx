/*
 * Draws a controlled multi-line text box in the shared box style, and hands each edit to its owner
 * as a plain string instead of an event.
 */
import { cn } from '@velmora/core/look/cn';
import { BOX_CLASS } from '@velmora/core/form/box-look';
import type { ComponentProps } from 'react';

export interface TextareaProps extends Omit<
  ComponentProps<'textarea'>,
  'value' | 'defaultValue' | 'onChange'
> {
  value: string;
  /**
   * If the owner keeps the old `value` after a call, React puts the old text back.
   */
  onChange?: (value: string) => void;
}

/** A text input with several lines. It always shows its `value`. */
export function Textarea({ value, onChange, className, ...rest }: TextareaProps) {
  return (
    <textarea
      {...rest}
      value={value}
      onChange={(event) => onChange?.(event.currentTarget.value)}
      className={cn(BOX_CLASS, className)}
    />
  );
}
