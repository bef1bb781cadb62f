import { cn } from '@velmora/core/look/cn';
import type { ComponentProps } from 'react';
import { Icon } from '../button/icon';
import { Tooltip } from '../tooltip/tooltip';

export interface DragGripProps extends Omit<ComponentProps<'span'>, 'children' | 'role'> {
  disabled?: boolean;
  label: string;
  tooltip?: string;
  /** Its `data-test`. */
  hook?: string;
}

/** The handle by which a row is dragged. No key moves it, so it is no button. */
export function DragGrip({
  disabled = false,
  label,
  tooltip,
  hook,
  onDragStart,
  className,
  ...rest
}: DragGripProps) {
  return (
    // The words explain the drag, so they go with it.
    <Tooltip content={disabled ? null : tooltip}>
      <span
        {...rest}
        role="img"
        aria-label={label}
        data-test={hook}
        draggable={!disabled}
        onDragStart={disabled ? undefined : onDragStart}
        className={cn(
          'inline-flex shrink-0 items-center text-muted transition-colors',
          disabled ? 'cursor-default opacity-40' : 'cursor-move hover:text-ink',
          className,
        )}
      >
        <Icon name="grip" />
      </span>
    </Tooltip>
  );
}
