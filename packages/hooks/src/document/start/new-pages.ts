import { newPageRow } from '@velmora/core/document/tree/new-page-row';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { earlyIds } from '@velmora/core/http/early-ids';
import { logError } from '@velmora/core/http/log-error';
import { PRIVATE_PLACE } from '@velmora/core/permission/permission-answer';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { stopWritingAhead, writeAhead } from '@velmora/core/web/write-ahead';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { PreferredMode } from '../body/preferred-mode';
import type { OpenPageStore } from '../open-page/open-page-store';
import type { ParentChanged } from '../sidebar/tree-drop-send';
import type { PageTreeStore } from '../tree/page-tree-store';
import type { PageTreeWrites } from '../tree/page-tree-writes';

export interface NewPagesState {
  /** The page whose title must be focused, once. If the page is opened later, the focus does not change. */
  focusTitleOf: string | null;
  /** A page that must stay mounted until it has the link to a new child, although that one is open. */
  keptForLink: string | null;
  /** The open page if the site has refused to create it. */
  refused: { id: string; error: unknown } | null;
  /**
   * Opens a new page in 編輯, with the focus in its title. The request that creates it follows. `place` is for a
   * top-level page.
   */
  open(parentId: string | null, place?: string | null): Promise<void>;
  /** Like `open`, but for a child of the open page. `addLink` is called with the id that the site gives it. */
  openLinked(parentId: string, addLink: (id: string) => void): Promise<void>;
  /** Sends the request again after the site has refused it. */
  tryAgain(): void;
  titleFocused(): void;
}

export type NewPagesStore = StoreApi<NewPagesState>;

export interface NewPagesParts {
  personId: string;
  tree: PageTreeStore;
  openPage: OpenPageStore;
  writes: Pick<PageTreeWrites, 'create'>;
  preferredMode: Pick<PreferredMode, 'pick'>;
  parentChanged: ParentChanged;
}

/** Creates pages. All ids in its state are those of `earlyIds.firstId`. */
export function createNewPages(parts: NewPagesParts): NewPagesStore {
  const { personId, tree, openPage, writes, preferredMode, parentChanged } = parts;
  const openId = () => openPage.getState().selectedId;

  const store = createStore<NewPagesState>()((set, get) => {
    async function create({ id, parent_id: parentId, project }: SidebarPageRow): Promise<void> {
      const placement = parentId === null ? { place: project?.id ?? PRIVATE_PLACE } : {};
      const request = async () => (await writes.create(parentId, placement)).id;
      try {
        await pageUnsavedWork.untilSaved(earlyIds.create(id, request));
      } catch (error) {
        logError('[document] the page could not be created:', error);
        set({ keptForLink: null });
        if (openId() === id) set({ refused: { id, error } });
        else tree.getState().dropNew(id);
      }
    }

    async function followCreation(id: string, parentId: string | null, addLink?: (id: string) => void) {
      const siteId = await earlyIds.whenCreated(id);
      parentChanged(siteId, null, parentId);
      addLink?.(siteId);
      if (addLink) set({ keptForLink: null });
      if (get().refused?.id === id) set({ refused: null });
    }

    async function openNew(parentId: string | null, place?: string | null, addLink?: (id: string) => void) {
      const { showNew, dropNew } = tree.getState();
      const row = newPageRow({ id: earlyIds.take(), parentId, place, personId }, tree.getState());
      writeAhead();
      showNew(row);
      preferredMode.pick('edit');
      set({ focusTitleOf: row.id, keptForLink: addLink && parentId ? earlyIds.firstId(parentId) : null });
      if (!(await openPage.getState().trySelect(row.id))) {
        stopWritingAhead();
        return dropNew(row.id);
      }
      void followCreation(row.id, parentId, addLink);
      void create(row);
    }

    return {
      focusTitleOf: null,
      keptForLink: null,
      refused: null,

      open: (parentId, place) => openNew(parentId, place),
      openLinked: (parentId, addLink) => openNew(parentId, undefined, addLink),

      tryAgain() {
        const row = tree.getState().pages.find(({ id }) => id === get().refused?.id);
        set({ refused: null });
        if (row) void create(row);
      },

      titleFocused: () => set({ focusTitleOf: null }),
    };
  });

  openPage.subscribe(({ selectedId }, before) => {
    if (selectedId === before.selectedId) return;
    const { focusTitleOf, refused } = store.getState();
    if (selectedId === null || earlyIds.firstId(selectedId) !== focusTitleOf) store.getState().titleFocused();
    if (!refused) return;
    // The page does not exist. What was typed into it is offered for copying when it closes.
    store.setState({ refused: null });
    tree.getState().dropNew(refused.id);
  });
  return store;
}
