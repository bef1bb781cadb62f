import { useLayoutEffect, useRef, type ReactNode } from 'react';

export interface LockedWhileSavingProps {
  saving: boolean;
  className?: string;
  children: ReactNode;
}

/**
 * The fields of a dialog that closes once its save has landed. Whatever was typed after the press would be lost, so
 * they take nothing then. After a refusal, the box in which Enter was pressed has the focus again.
 */
export function LockedWhileSaving({ saving, className, children }: LockedWhileSavingProps) {
  const area = useRef<HTMLDivElement>(null);
  const left = useRef<HTMLElement>(null);

  useLayoutEffect(() => {
    const focused = document.activeElement;
    if (saving) {
      left.current = focused instanceof HTMLElement && area.current?.contains(focused) ? focused : null;
      return;
    }
    // Somebody who has moved on to another button stays there.
    if (focused?.contains(area.current)) left.current?.focus({ preventScroll: true });
    left.current = null;
  }, [saving]);

  return (
    <div ref={area} inert={saving} className={className}>
      {children}
    </div>
  );
}
