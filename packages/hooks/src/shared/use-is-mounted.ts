import { useLayoutEffect, useState } from 'react';
import { useAppLeaving } from './app-leaving-context';
import { holdValue } from './hold-value';

/**
 * The returned function tells whether the component is still mounted. Use it when a request has ended. An app that the
 * person is leaving counts as unmounted, because it disappears before they could read what it says.
 */
export function useIsMounted(): () => boolean {
  const [isMounted] = useState(() => holdValue(false));
  const isLeaving = useAppLeaving();
  useLayoutEffect(() => {
    isMounted.set(!isLeaving);
    return () => isMounted.set(false);
  }, [isMounted, isLeaving]);
  return isMounted.read;
}
