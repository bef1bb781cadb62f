import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useSyncExternalStore } from 'react';

/** The width of the Navigation Rail in pixels. It is 0 outside a shell. */
export function useRailInset(): number {
  const railInset = useWorkspaceServices()?.railInset;
  return useSyncExternalStore(railInset?.subscribe ?? subscribeToNothing, () => railInset?.get() ?? 0);
}

const subscribeToNothing = () => () => {};
