import { cn } from '@velmora/core/look/cn';

/**
 * The dot is filled once the run has ended. The keys can be any text, because the site may send a status that this
 * version does not know.
 */
const DOT_CLASS: Readonly<Record<string, string>> = {
  queued: 'border-2 border-edge',
  running: 'border-2 border-primary-ink',
  waiting: 'border-2 border-warning',
  success: 'bg-success',
  failed: 'bg-danger',
  cancelled: 'bg-edge',
};

export interface RunStatusDotProps {
  /** The status of a run or of a pass. */
  status: string;
  /**
   * The status as text, for the tooltip. Without it, the dot is hidden from screen readers, because the same text is
   * beside it.
   */
  label?: string | undefined;
  small?: boolean;
}

/** Must be inside a `TooltipBox`. */
export const RunStatusDot = ({ status, label, small = false }: RunStatusDotProps) => (
  <span
    {...(label ? { role: 'img', 'aria-label': label, 'data-tip': label } : { 'aria-hidden': true })}
    data-status={status}
    className={cn(
      'shrink-0 rounded-full',
      small ? 'size-1.5' : 'size-2',
      Object.hasOwn(DOT_CLASS, status) ? DOT_CLASS[status] : 'border border-edge',
    )}
  />
);
