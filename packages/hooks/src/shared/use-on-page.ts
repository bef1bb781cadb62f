import { useLayoutEffect, useState } from 'react';
import { holdValue } from './hold-value';

/** The returned function tells whether the component is still mounted. Use it when a request has ended. */
export function useOnPage(): () => boolean {
  const [onPage] = useState(() => holdValue(false));
  useLayoutEffect(() => {
    onPage.set(true);
    return () => onPage.set(false);
  }, [onPage]);
  return onPage.read;
}
