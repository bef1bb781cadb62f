import { createContext, use, useLayoutEffect, useState, type ReactNode } from 'react';

const IsOuterDialogDrawn = createContext(true);

/**
 * Around what a dialog holds. React attaches children before their parent, so a dialog drawn together with the
 * one around it would count as the older and lie below. It waits for one draw instead.
 */
export function OuterDialog({ children }: { children: ReactNode }) {
  const [isDrawn, setIsDrawn] = useState(false);
  // oxlint-disable-next-line react/set-state-in-effect -- The second draw is the purpose.
  useLayoutEffect(() => setIsDrawn(true), []);
  return <IsOuterDialogDrawn value={isDrawn}>{children}</IsOuterDialogDrawn>;
}

/** Whether a dialog may be drawn here: always, unless the dialog around it is in its first draw. */
export function useDialogsTurn(): boolean {
  return use(IsOuterDialogDrawn);
}
