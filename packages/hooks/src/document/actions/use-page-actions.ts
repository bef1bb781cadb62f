import { useEffect, useLayoutEffect, useState } from 'react';
import { createPageActionsStore, type PageActionsParts, type PageActionsStore } from './page-actions-store';

/** Makes the store from the parts of the first draw, and keeps it in step with the page's row. */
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
