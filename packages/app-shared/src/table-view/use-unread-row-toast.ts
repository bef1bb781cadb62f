import type { UnreadLink } from '@velmora/hooks/table-view/link-requests';
import { useEffect } from 'react';
import { useStore, type StoreApi } from 'zustand';
import { useRefusalToast } from '../toast/use-refusal-toast';

export const ROW_NOT_OPENED = '這筆資料打不開。它可能已經刪除，或你不能檢視它；也可能是網路中斷了。';

/** Shows a toast if the row in the page's address could not be opened. Otherwise a link would seem to do nothing. */
export function useUnreadRowToast(
  rowBox: Pick<StoreApi<UnreadLink>, 'getState' | 'getInitialState' | 'subscribe'>,
): void {
  const tell = useRefusalToast();
  const unreadKey = useStore(rowBox, (state) => state.unreadKey);
  useEffect(() => {
    if (unreadKey !== null) tell(ROW_NOT_OPENED);
  }, [unreadKey, tell]);
}
