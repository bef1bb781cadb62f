import { createStore, type StoreApi } from 'zustand/vanilla';
import type { PreferredMode } from '../body/preferred-mode';
import type { OpenPageStore } from '../open-page/open-page-store';

/** Said to a person who went on before the page was made. */
export const PAGE_MADE = '已建立頁面';

/** A one-shot signal: once it is dropped, a later open of the same page leaves the focus alone. */
export interface FocusTitleState {
  /** The page whose title box is to take the focus. */
  id: string | null;
  /** Drops the signal when another page is opened. */
  selected(id: string | null): void;
  focused(): void;
}

export interface OpenCreated {
  /** Opens a page that was just made in 編輯, with the focus in its title box. */
  openCreated(id: string): void;
  focusTitle: StoreApi<FocusTitleState>;
}

export function createOpenCreated(openPage: OpenPageStore, preferredMode: PreferredMode): OpenCreated {
  const focusTitle = createStore<FocusTitleState>()((set, get) => ({
    id: null,
    selected(id) {
      if (id !== get().id) set({ id: null });
    },
    focused: () => set({ id: null }),
  }));

  return {
    focusTitle,
    openCreated(id) {
      preferredMode.pick('edit');
      focusTitle.setState({ id });
      openPage.getState().select(id);
    },
  };
}
