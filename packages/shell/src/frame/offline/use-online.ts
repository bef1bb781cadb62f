import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { useCallback, useSyncExternalStore } from 'react';

/** Returns whether the site can be reached. Always true if the client does not know it. */
export function useOnline(connectivity: Connectivity | undefined): boolean {
  const subscribe = useCallback(
    (listener: () => void) => connectivity?.subscribe(listener) ?? (() => {}),
    [connectivity],
  );
  return useSyncExternalStore(subscribe, () => connectivity?.isOnline() ?? true);
}
