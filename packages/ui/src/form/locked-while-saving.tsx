import { useLayoutEffect, useRef, type ReactNode } from 'react';

export interface LockedWhileSavingProps {
  saving: boolean;
  className?: string;
  children: ReactNode;
}

/**
 * The fields of a dialog that closes after a successful save. Text that is typed during the save would be lost, so they
 * are disabled. After an error, the input in which Enter was pressed gets the focus back.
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
    // If the person has focused another button, the focus stays there.
    if (focused?.contains(area.current)) left.current?.focus({ preventScroll: true });
    left.current = null;
  }, [saving]);

  return (
    <div ref={area} inert={saving} className={className}>
      {children}
    </div>
  );
}
