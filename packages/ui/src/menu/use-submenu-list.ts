import { useEffect, useState } from 'react';
import { createSubmenuHover } from './submenu-hover';
import type { SubmenuRowProps } from './submenu-row';

export interface SubmenuRows {
  /** Returns the props of the `SubmenuRow` with this key. */
  rowOf(key: string): Required<Pick<SubmenuRowProps, 'open' | 'onOpenChange' | 'hover'>>;
}

/** Manages the rows of one panel, of which at most one has an open menu. `active` tells whether the panel is open. */
export function useSubmenuList(active: boolean): SubmenuRows {
  const [openKey, setOpenKey] = useState<string | null>(null);
  const [hover] = useState(() => createSubmenuHover());
  if (!active && openKey !== null) setOpenKey(null);

  // While a closed panel fades out, the pointer may still be over it, but must not open anything.
  useEffect(
    () =>
      hover.follow(openKey, (key) => {
        if (active) setOpenKey(key);
      }),
    [hover, openKey, active],
  );
  useEffect(() => () => hover.dispose(), [hover]);

  return {
    rowOf: (key) => ({
      open: openKey === key,
      onOpenChange(open) {
        setOpenKey((current) => {
          if (open) return key;
          return current === key ? null : current;
        });
      },
      hover: {
        rowMove: (point) => hover.rowMove(key, point),
        rowLeave: (point, menu) => hover.rowLeave(key, point, menu),
        menuEnter: () => hover.menuEnter(key),
        menuLeave: () => hover.menuLeave(key),
      },
    }),
  };
}
