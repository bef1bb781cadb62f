import { useLayoutEffect, useState } from 'react';
import { holdValue } from './hold-value';

/** The returned function tells whether the component is still mounted. Use it when a request has ended. */
export function useIsMounted(): () => boolean {
  const [isMounted] = useState(() => holdValue(false));
  useLayoutEffect(() => {
    isMounted.set(true);
    return () => isMounted.set(false);
  }, [isMounted]);
  return isMounted.read;
}
