import { createContext, use, useLayoutEffect, useState, type ReactNode } from 'react';

const IsOuterDialogDrawn = createContext(true);

/**
 * Wraps the content of a dialog. React mounts children before their parent, so an inner dialog that is mounted at the
 * same time would count as the older one and be below. It therefore waits for one render.
 */
export function OuterDialog({ children }: { children: ReactNode }) {
  const [isDrawn, setIsDrawn] = useState(false);
  // oxlint-disable-next-line react/set-state-in-effect -- The second render is the purpose.
  useLayoutEffect(() => setIsDrawn(true), []);
  return <IsOuterDialogDrawn value={isDrawn}>{children}</IsOuterDialogDrawn>;
}

/** Returns whether a dialog may be rendered here. It is false only during the first render of a surrounding dialog. */
export function useMayRenderDialog(): boolean {
  return use(IsOuterDialogDrawn);
}
