import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { StoreApi } from 'zustand/vanilla';

/** What the box of a page's rows holds of the links that it was asked to open. */
export interface UnreadLink {
  /** The row of the newest link, when it could not be read. */
  unreadKey: string | null;
}

export const NO_UNREAD_LINK: UnreadLink = { unreadKey: null };

export interface LinkAsks {
  /** Returns a check that stays true until a later ask, an opening or a close of the box. */
  begin(): () => boolean;
  /** Begins for another link. */
  ask(): () => boolean;
  unread(key: string): void;
  /** The box opens or closes, so no row that is still being read may open. */
  giveWay(): void;
  forget(): void;
}

export function createLinkAsks(store: Pick<StoreApi<UnreadLink>, 'getState' | 'setState'>): LinkAsks {
  const asks = createLatestGate();
  const forget = () => {
    if (store.getState().unreadKey !== null) store.setState(NO_UNREAD_LINK);
  };
  return {
    begin: asks.begin,
    ask() {
      forget();
      return asks.begin();
    },
    unread: (unreadKey) => store.setState({ unreadKey }),
    giveWay: () => void asks.begin(),
    forget,
  };
}
