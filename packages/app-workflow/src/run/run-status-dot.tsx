import { cn } from '@velmora/core/look/cn';

/** Filled once it has ended. The keys are any text, since the site may send a status that this build does not know. */
const DOT_CLASS: Readonly<Record<string, string>> = {
  queued: 'border-2 border-edge',
  running: 'border-2 border-primary-ink',
  waiting: 'border-2 border-warning',
  success: 'bg-success',
  failed: 'bg-danger',
  cancelled: 'bg-edge',
};

export interface RunStatusDotProps {
  /** Of a run, or of one pass of a node. */
  status: string;
  /** In words, for its tooltip. Without them it is a mere repetition of what stands beside it. */
  label?: string | undefined;
  small?: boolean;
}

/** Stands in a `TooltipBox`. */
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
