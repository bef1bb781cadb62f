import { cn } from '@velmora/core/look/cn';
import { toVisibleText } from '@velmora/core/text/visible-text';
import type { ReactNode } from 'react';
import { Tooltip, type TooltipWords } from '../../tooltip/tooltip';

/** One option of a group. */
export interface PillOption {
  value: string;
  label: ReactNode;
  disabled?: boolean;
  tooltip?: TooltipWords;
  dataTest?: string;
}

/** A name from outside must not look like another one. */
export const pillLabel = ({ label }: PillOption): ReactNode =>
  typeof label === 'string' ? toVisibleText(label) : label;

export const PILL_ROW_CLASS = 'flex flex-wrap gap-2';

export const PILL_LOCKED_CLASS = 'pointer-events-none opacity-60';

/**
 * The element around an option. A disabled option gets no pointer events, so this element has its tooltip and its
 * cursor.
 */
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
