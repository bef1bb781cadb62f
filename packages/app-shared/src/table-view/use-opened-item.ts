import { useState } from 'react';
import { useWorkspaceConnectivity } from '../layout/use-workspace-connectivity';

/**
 * Returns the item whose settings are open, named by `key`. When the connection is lost, the page's lists may contain
 * read-only copies from the device, or lack the item. A dialog in which the person is typing keeps its item until the
 * connection is back.
 */
export function useOpenedItem<Value>(listed: Value | null, key: string | null): Value | null {
  const { online } = useWorkspaceConnectivity();
  const [held, setHeld] = useState({ key, listed, shown: listed });
  if (key === held.key && listed === held.listed) return held.shown;
  const keeps = !online && key === held.key && held.shown !== null;
  const next = { key, listed, shown: keeps ? held.shown : listed };
  setHeld(next);
  return next.shown;
}
