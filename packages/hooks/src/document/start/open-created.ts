import { createStore, type StoreApi } from 'zustand/vanilla';
import type { PreferredMode } from '../body/preferred-mode';
import type { OpenPageStore } from '../open-page/open-page-store';

/** Shown if the person has opened something else before the page was created. */
export const PAGE_MADE = '已建立頁面';

/** Tells a new page to focus its title, once. If the page is opened later, its focus does not change. */
export interface FocusTitleState {
  /** The id of the page whose title must be focused. */
  id: string | null;
  /** Clears `id` if another page is opened. */
  selected(id: string | null): void;
  focused(): void;
}

export interface OpenCreated {
  /** Opens a new page in 編輯, with the focus in its title. */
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
