import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { unsentEdits } from '@velmora/core/workspace/unsaved-work';
import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import type { PageServices } from '@velmora/sync/web/create-page-services';
import { useContext, useState } from 'react';

const allKept: ((page: PageServices) => Map<string, unknown>)[] = [];

/** Gives up all that is kept for a place which can never be opened again. */
export function forgetPlace(page: PageServices, place: string): void {
  for (const keptOfPage of allKept) keptOfPage(page).delete(place);
}

/**
 * Returns a hook that keeps one value, such as unsent text, for each place, as long as the page exists. Without a
 * place, the value exists as long as the component. The place is only read when the component is mounted.
 *
 * `isUnsaved` tells whether a value holds work that would be lost. The person is then asked before they leave.
 */
export function createUseKeptForPlace<Value>(isUnsaved: (value: Value) => boolean) {
  const keptOfPage = oncePerPage(() => {
    const kept = new Map<string, Value>();
    pageUnsavedWork.hold(unsentEdits(() => [...kept.values()].some(isUnsaved)));
    return kept;
  });
  allKept.push(keptOfPage);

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
