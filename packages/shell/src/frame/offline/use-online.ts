import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { useCallback, useSyncExternalStore } from 'react';

/** Follows whether the site can be reached. A client that cannot tell counts as online. */
export function useOnline(connectivity: Connectivity | undefined): boolean {
  const subscribe = useCallback(
    (listener: () => void) => connectivity?.subscribe(listener) ?? (() => {}),
    [connectivity],
  );
  return useSyncExternalStore(subscribe, () => connectivity?.isOnline() ?? true);
}
