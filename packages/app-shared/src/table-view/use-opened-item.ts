import { useState } from 'react';
import { useWorkspaceConnectivity } from '../layout/use-workspace-connectivity';

/**
 * Returns the item whose settings are open, named by `key`. Somebody else may delete it, and when the connection is lost,
 * the page's lists may contain a read-only copy from the device. The open dialog keeps its item, so that nothing that was
 * typed there vanishes.
 */
export function useOpenedItem<Value>(listed: Value | null, key: string | null): Value | null {
  const { online } = useWorkspaceConnectivity();
  const [held, setHeld] = useState({ key, listed, shown: listed });
  if (key === held.key && listed === held.listed) return held.shown;
  const keeps = (!online || listed === null) && key === held.key && held.shown !== null;
  const next = { key, listed, shown: keeps ? held.shown : listed };
  setHeld(next);
  return next.shown;
}
