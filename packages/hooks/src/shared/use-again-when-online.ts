import { watchBackOnline } from '@velmora/core/platform/watch-back-online';
import { systemTimers } from '@velmora/core/time/timers';
import { useEffect } from 'react';
import { useLatest } from './use-latest';
import { useConnectivity } from '../platform/connectivity-context';

/** Calls `again`, which repeats a failed read, when the connection is back. Undefined if nothing has failed. */
export function useAgainWhenOnline(again: (() => void) | undefined): void {
  const connectivity = useConnectivity();
  const latest = useLatest(again);
  const hasFailed = again !== undefined;
  useEffect(() => {
    if (!hasFailed) return;
    let stopWaiting = () => {};
    const stopWatching = watchBackOnline(connectivity, () => {
      // Some stores read again by themselves. Their failure is then no longer shown, and this effect has ended.
      stopWaiting = systemTimers.after(0, () => latest.read()?.());
    });
    return () => {
      stopWatching();
      stopWaiting();
    };
  }, [connectivity, latest, hasFailed]);
}
