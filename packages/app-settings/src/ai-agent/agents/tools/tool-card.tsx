import { cn } from '@velmora/core/look/cn';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { Pill } from '@velmora/ui/status/pill';
import type { ComponentProps, ReactNode } from 'react';

/** The number of columns depends on the width of the list, which must be a container for container queries. */
export const TOOL_GRID_CLASS = 'grid grid-cols-1 gap-2 @md:grid-cols-2 @2xl:grid-cols-3';

export interface ToolCardProps extends Omit<ComponentProps<'div'>, 'children'> {
  label: string;
  description: string;
  functionName?: string | null;
  sourceTag?: string | null;
  /** If true, the description is a tooltip of the name, and the card must be inside of a `TooltipBox`. */
  descriptionInTip?: boolean;
  corner?: ReactNode;
  foot?: ReactNode;
}

/** This takes texts and not a tool, because a card is also shown for a tool that is not in the catalogue. */
export function ToolCard({
  label,
  description,
  functionName,
  sourceTag,
  descriptionInTip = false,
  corner,
  foot,
  className,
  ...rest
}: ToolCardProps) {
  return (
    <div
      data-test="tool-card"
      {...rest}
      className={cn('flex min-w-0 flex-col gap-1.5 rounded-lg border border-line p-3', className)}
    >
      <div className="flex items-start gap-2">
        <div className="min-w-0 flex-1 space-y-1">
          <div className="flex flex-wrap items-baseline gap-x-1.5">
            <span
              data-test="tool-card-label"
              data-tip={(descriptionInTip && description) || undefined}
              className="truncate font-semibold"
            >
              {toVisibleText(label)}
            </span>
            {functionName && functionName !== label && (
              <code data-test="tool-card-function-name" className="text-xs break-all text-muted select-text">
                {toVisibleText(functionName)}
              </code>
            )}
          </div>
          {sourceTag && (
            <Pill data-test="tool-card-source" className="block w-fit max-w-full truncate">
              {sourceTag}
            </Pill>
          )}
        </div>
        {corner && <div className="-mt-1 -mr-1.5 flex">{corner}</div>}
      </div>
      {!descriptionInTip && (
        <p data-test="tool-card-description" className="text-xs text-muted">
          {description}
        </p>
      )}
      {foot && <div className="mt-auto space-y-1.5">{foot}</div>}
    </div>
  );
}
