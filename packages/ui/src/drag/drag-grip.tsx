import { DRAG_TO_SORT_WORDS } from '@velmora/core/drag/drag-list';
import { cn } from '@velmora/core/look/cn';
import type { ComponentProps } from 'react';
import { Icon } from '../button/icon';
import { Tooltip } from '../tooltip/tooltip';

export interface DragGripProps extends Omit<ComponentProps<'span'>, 'children' | 'role'> {
  disabled?: boolean;
  label?: string;
  /** The value of `data-test`. */
  testId?: string;
}

/** The handle with which a row is dragged. It is not a button, because the keyboard cannot use it. */
export function DragGrip({
  disabled = false,
  label = DRAG_TO_SORT_WORDS,
  testId,
  onDragStart,
  className,
  ...rest
}: DragGripProps) {
  return (
    // The tooltip explains the drag, so it is only shown if dragging is possible.
    <Tooltip content={disabled ? null : DRAG_TO_SORT_WORDS}>
      <span
        {...rest}
        role="img"
        aria-label={label}
        data-test={testId}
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
