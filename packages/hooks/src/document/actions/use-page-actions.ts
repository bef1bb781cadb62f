import { useEffect, useLayoutEffect, useState } from 'react';
import { createPageActionsStore, type PageActionsParts, type PageActionsStore } from './page-actions-store';

/** Creates the store from the first `parts`, and updates it when the page's row changes. */
export function usePageActions(parts: PageActionsParts): PageActionsStore {
  const [actions] = useState(() => createPageActionsStore(parts));
  const { wide_mode: wideMode, small_text: smallText, updated_at: updatedAt } = parts.page;

  useEffect(
    () => actions.getState().followRow({ wideMode, smallText, updatedAt }),
    [actions, wideMode, smallText, updatedAt],
  );
  useLayoutEffect(() => {
    actions.getState().pageOpened();
    return actions.getState().pageClosed;
  }, [actions]);

  return actions;
}
