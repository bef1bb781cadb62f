import type { ReactNode } from 'react';
import { Tooltip, type TooltipWords } from './tooltip';

export interface DisabledTooltipProps {
  /** Why the control is disabled; none while it is enabled. */
  content?: TooltipWords;
  className?: string;
  children: ReactNode;
}

/**
 * The tooltip of a control that may be disabled: such a control hears no pointer, so an element around it does.
 * That element also stands while there is nothing to say, or the control would be built anew with each reason.
 */
export function DisabledTooltip({ content, className = 'inline-flex', children }: DisabledTooltipProps) {
  return (
    <Tooltip content={content}>
      <span className={className}>{children}</span>
    </Tooltip>
  );
}
