import { LOGO_PETALS, LOGO_VIEW_BOX } from '@velmora/core/brand/logo';
import { cn } from '@velmora/core/look/cn';

/** The program's logo. It is hidden from screen readers, because the name is beside it. */
export function Logo({ className }: { className?: string }) {
  return (
    <svg
      viewBox={LOGO_VIEW_BOX}
      fill="currentColor"
      aria-hidden
      className={cn('size-14 shrink-0 text-primary', className)}
    >
      {LOGO_PETALS.map(({ path, opacity }) => (
        <path key={path} d={path} opacity={opacity} />
      ))}
    </svg>
  );
}
