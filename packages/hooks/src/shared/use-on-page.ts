import { useLayoutEffect, useState } from 'react';
import { holdValue } from './hold-value';

/** Answers a check of whether the component is on the page, for results that may land after it left. */
export function useOnPage(): () => boolean {
  const [onPage] = useState(() => holdValue(false));
  useLayoutEffect(() => {
    onPage.take(true);
    return () => onPage.take(false);
  }, [onPage]);
  return onPage.read;
}
