import { cn } from '@velmora/core/look/cn';
import { useId, type ComponentProps, type ReactNode } from 'react';
import { Tooltip } from '../tooltip/tooltip';
import { Icon } from './icon';

export interface CreateRoundButtonProps extends Omit<ComponentProps<'button'>, 'children'> {
  label: string;
  icon?: ReactNode;
  /**
   * The reason why nothing can be created. The button can then still be focused, so that the reason can be read, but
   * does nothing.
   */
  blockedBy?: string | null;
}

/** The round button in the corner of a list. It creates a new item. */
export function CreateRoundButton({
  label,
  icon = <Icon name="plus" />,
  blockedBy = null,
  onClick,
  className,
  ...rest
}: CreateRoundButtonProps) {
  const reasonId = useId();
  const isBlocked = blockedBy !== null;
  return (
    <Tooltip content={blockedBy ?? label}>
      <button
        {...rest}
        type="button"
        aria-label={label}
        aria-disabled={isBlocked || undefined}
        aria-describedby={isBlocked ? reasonId : undefined}
        onClick={isBlocked ? undefined : onClick}
        className={cn(
          'inline-flex size-12 items-center justify-center rounded-full bg-primary text-xl text-white shadow-lg transition-colors',
          isBlocked ? 'cursor-not-allowed opacity-50' : 'cursor-pointer hover:bg-primary-hover',
          className,
        )}
      >
        {icon}
        {isBlocked && (
          <span id={reasonId} data-test="create-round-button-held-line" className="sr-only">
            {blockedBy}
          </span>
        )}
      </button>
    </Tooltip>
  );
}
