import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { unsentEdits } from '@velmora/core/workspace/unsaved-work';
import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { useContext, useState } from 'react';

/**
 * Makes a hook that keeps one value, such as half-typed words, for each place that they belong to, for the life of
 * the page. With no place, the value lasts as long as the component. The place is read once, when it mounts.
 *
 * `isUnsaved` tells whether a leave that ends the value would lose something. The page asks first then.
 */
export function createUseKeptForPlace<Value>(isUnsaved: (value: Value) => boolean) {
  const keptOfPage = oncePerPage(() => {
    const kept = new Map<string, Value>();
    pageUnsavedWork.hold(unsentEdits(() => [...kept.values()].some(isUnsaved)));
    return kept;
  });

  return function useKeptForPlace(place: string | null, make: () => Value): Value {
    const page = useContext(PageServicesContext);
    const [value] = useState(() => {
      if (!page || place === null) return make();
      const kept = keptOfPage(page).get(place) ?? make();
      keptOfPage(page).set(place, kept);
      return kept;
    });
    useUnsavedForm({ hasUnsaved: () => (!page || place === null) && isUnsaved(value) });
    return value;
  };
}
