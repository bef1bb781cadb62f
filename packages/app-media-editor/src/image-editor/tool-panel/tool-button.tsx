import { cn } from '@velmora/core/look/cn';
import { useMediaQuery } from '@velmora/hooks/shared/use-media-query';
import { IconButton, type IconButtonProps } from '@velmora/ui/button/icon-button';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';

export interface ToolButtonProps extends Omit<IconButtonProps, 'label' | 'tone'> {
  /** The name of the tool. */
  tooltip: string;
  /** Whether the tool is active. */
  active?: boolean;
}

/** A button of the tool panel, which is a column beside the canvas, or a row below it on a phone. */
export function ToolButton({ tooltip, active = false, className, ...rest }: ToolButtonProps) {
  const isInRow = useMediaQuery('(max-width: 768px)');
  return (
    <Tooltip content={tooltip} options={{ placement: isInRow ? 'top' : 'right' }}>
      {/* A disabled button gets no pointer events, so the tooltip is on the element around it. */}
      <span className="flex shrink-0">
        <IconButton
          {...rest}
          label={tooltip}
          className={cn(
            'size-11 rounded-xl duration-150',
            active &&
              'bg-primary-wash text-primary-ink not-disabled:hover:bg-primary-wash not-disabled:hover:text-primary-ink',
            className,
          )}
        />
      </span>
    </Tooltip>
  );
}
