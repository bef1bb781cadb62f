import { useState } from 'react';
import { useWorkspaceConnectivity } from '../layout/use-workspace-connectivity';

/**
 * What a settings box is open on, named by `key`. Once the site is gone, the page's lists may hold the device's copies,
 * which nobody may change, or lack the thing. A box in which somebody types keeps what it had until the site is back.
 */
export function useOpenedOn<Value>(listed: Value | null, key: string | null): Value | null {
  const { online } = useWorkspaceConnectivity();
  const [held, setHeld] = useState({ key, listed, shown: listed });
  if (key === held.key && listed === held.listed) return held.shown;
  const keeps = !online && key === held.key && held.shown !== null;
  const next = { key, listed, shown: keeps ? held.shown : listed };
  setHeld(next);
  return next.shown;
}
