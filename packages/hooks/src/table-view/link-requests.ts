import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { StoreApi } from 'zustand/vanilla';

/** Whether the newest link to a row has failed to open it. */
export interface UnreadLink {
  /** The row of the newest link, if it could not be read. */
  unreadKey: string | null;
}

export const NO_UNREAD_LINK: UnreadLink = { unreadKey: null };

export function createLinkRequests(store: Pick<StoreApi<UnreadLink>, 'getState' | 'setState'>) {
  const asks = createLatestGate();
  const forget = () => {
    if (store.getState().unreadKey !== null) store.setState(NO_UNREAD_LINK);
  };
  return {
    /**
     * Must be called for each new link. The returned function tells whether this is still the newest request, and no
     * dialog was opened or closed since.
     */
    ask() {
      forget();
      return asks.begin();
    },
    unread: (unreadKey: string) => store.setState({ unreadKey }),
    /** Called when the dialog opens or closes, so that a row that is still being read is not opened. */
    dropRequest: () => void asks.begin(),
    forget,
  };
}
