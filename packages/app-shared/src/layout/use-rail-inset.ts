import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useSyncExternalStore } from 'react';

/** How many pixels of the page the Navigation Rail takes. Outside a shell there is none. */
export function useRailInset(): number {
  const railInset = useWorkspaceServices()?.railInset;
  return useSyncExternalStore(railInset?.subscribe ?? hearNothing, () => railInset?.get() ?? 0);
}

const hearNothing = () => () => {};
