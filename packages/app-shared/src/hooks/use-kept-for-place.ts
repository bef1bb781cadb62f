import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { useContext, useState } from 'react';

/**
 * Makes a hook that keeps one value, such as half-typed words, for each place that they belong to, for the life of
 * the page. With no place, the value lasts as long as the component. The place is read once, when it mounts.
 */
export function createUseKeptForPlace<Value>() {
  const keptOfPage = oncePerPage(() => new Map<string, Value>());

  return function useKeptForPlace(place: string | null, make: () => Value): Value {
    const page = useContext(PageServicesContext);
    const [value] = useState(() => {
      if (!page || place === null) return make();
      const kept = keptOfPage(page).get(place) ?? make();
      keptOfPage(page).set(place, kept);
      return kept;
    });
    return value;
  };
}
