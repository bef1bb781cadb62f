import type { ReactNode } from 'react';
import { Tooltip, type TooltipWords } from './tooltip';

export interface DisabledTooltipProps {
  /** The reason why the control is disabled. Not given while it is enabled. */
  content?: TooltipWords;
  className?: string;
  children: ReactNode;
}

/**
 * The tooltip of a control that may be disabled. A disabled control gets no pointer events, so an element around it has
 * the tooltip. That element always exists, because the control would otherwise be mounted again whenever the reason
 * changes.
 */
export function DisabledTooltip({ content, className = 'inline-flex', children }: DisabledTooltipProps) {
  return (
    <Tooltip content={content}>
      <span className={className}>{children}</span>
    </Tooltip>
  );
}
