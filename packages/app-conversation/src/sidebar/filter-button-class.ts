import { cn } from '@velmora/core/look/cn';

/** A filter that hides conversations has the warning colour, so that nobody wonders where they are. */
export function filterButtonClass(isActive: boolean): string {
  return cn(
    'inline-flex size-7 shrink-0 cursor-pointer items-center justify-center rounded-md transition-colors',
    isActive ? 'bg-warning-wash text-warning-ink' : 'text-muted hover:bg-surface-hover hover:text-ink',
  );
}
