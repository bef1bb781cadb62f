import { cn } from '@velmora/core/look/cn';
import type { ReactNode } from 'react';
import { Tooltip, type TooltipWords } from '../../tooltip/tooltip';

/** One choice of a pill group. */
export interface PillOption {
  value: string;
  label: ReactNode;
  disabled?: boolean;
  tooltip?: TooltipWords;
  dataTest?: string;
}

export const PILL_ROW_CLASS = 'flex flex-wrap gap-2';

export const PILL_LOCKED_CLASS = 'pointer-events-none opacity-60';

/** The frame around a pill. A locked pill gets no pointer events, so the frame has its tooltip and its cursor. */
export function PillFrame({
  tooltip,
  isLocked,
  children,
}: {
  tooltip: TooltipWords;
  isLocked: boolean;
  children: ReactNode;
}) {
  const frame = <span className={cn('inline-flex', isLocked && 'cursor-not-allowed')}>{children}</span>;
  return tooltip === undefined ? frame : <Tooltip content={tooltip}>{frame}</Tooltip>;
}
