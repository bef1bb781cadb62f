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
  heldLine?: string | null;
}

/** The round button above a list that creates a new item. */
export function CreateRoundButton({
  label,
  icon = <Icon name="plus" />,
  heldLine = null,
  onClick,
  className,
  ...rest
}: CreateRoundButtonProps) {
  const heldLineId = useId();
  const isHeld = heldLine !== null;
  return (
    <Tooltip content={heldLine ?? label}>
      <button
        {...rest}
        type="button"
        aria-label={label}
        aria-disabled={isHeld || undefined}
        aria-describedby={isHeld ? heldLineId : undefined}
        onClick={isHeld ? undefined : onClick}
        className={cn(
          'inline-flex size-12 items-center justify-center rounded-full bg-primary text-xl text-white shadow-lg transition-colors',
          isHeld ? 'cursor-not-allowed opacity-50' : 'cursor-pointer hover:bg-primary-hover',
          className,
        )}
      >
        {icon}
        {isHeld && (
          <span id={heldLineId} data-test="create-round-button-held-line" className="sr-only">
            {heldLine}
          </span>
        )}
      </button>
    </Tooltip>
  );
}
