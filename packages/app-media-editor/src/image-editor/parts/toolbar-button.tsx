/*
 * Builds the buttons of a toolbar in two layers: a plain button that switches between a normal and
 * an active look, and an icon button that puts it in a tooltip.
 */
import { cn } from '@velmora/core/look/cn';
import { useFocusWhileOff } from '@velmora/ui/button/use-focus-while-off';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import type { ComponentProps } from 'react';

const BUTTON_CLASS =
  'inline-flex h-8 min-w-8 shrink-0 cursor-pointer items-center justify-center rounded-md border text-sm transition-colors disabled:cursor-not-allowed disabled:opacity-50';

const PLAIN_CLASS =
  'border-edge bg-surface-2 text-ink not-disabled:hover:bg-surface-hover not-disabled:active:bg-surface-press';

const ACTIVE_CLASS = 'border-primary bg-primary text-white not-disabled:hover:bg-primary-hover';

export interface ToolbarButtonProps extends ComponentProps<'button'> {
  /** Whether the mode or setting of the button is active. */
  active?: boolean;
}

/**
 * Without `type="button"`, HTML would make this a submit button inside a form.
 */
export function ToolbarButton({ active = false, type = 'button', className, ...rest }: ToolbarButtonProps) {
  // Spread after `rest`, so where both set the same prop, the one from the hook wins over the
  // caller's.
  const keepsFocus = useFocusWhileOff(rest);
  return (
    <button
      {...rest}
      {...keepsFocus}
      type={type}
      className={cn(BUTTON_CLASS, active ? ACTIVE_CLASS : PLAIN_CLASS, className)}
    />
  );
}

export interface ToolbarIconButtonProps extends ToolbarButtonProps {
  /**
   * Serves as the tooltip and as the accessible name, because an icon alone has no text to read
   * out.
   */
  label: string;
}

/** The tooltip belongs to an element around the button, so that the button itself can open a panel. */
export function ToolbarIconButton({ label, className, ...rest }: ToolbarIconButtonProps) {
  return (
    <Tooltip content={label}>
      <span className="inline-flex shrink-0">
        <ToolbarButton {...rest} aria-label={label} className={cn('size-8', className)} />
      </span>
    </Tooltip>
  );
}
