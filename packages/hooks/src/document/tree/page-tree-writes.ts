import {
  createPage,
  deletePage,
  forceDeletePage,
  movePage,
  restorePage,
  unarchivePage,
  type PagePlacement,
} from '@velmora/core/document/page-requests';
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { shownPageTitle } from '@velmora/core/document/page-title';
import { openablePages, type SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { earlyIds } from '@velmora/core/http/early-ids';
import { unansweredLine } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Timers } from '@velmora/core/time/timers';
import type { DocumentStoreOverWorkspace } from '@velmora/sync/document/local-document-store';
import { lookForNewPage } from './look-for-new-page';
import { holdsPage, type PageTreeState, type PageTreeStore } from './page-tree-store';
import { renewAccessOf } from './renew-access-of';
import { SYNC_WAIT_MS, whenSynced } from './when-synced';

/**
 * The functions reject if the site refuses, which the sidebar only logs, since the tree shows what is synced. If the
 * site could not be reached, a toast names the page. Otherwise all but `create` wait until the tree shows the change,
 * but not for ever.
 */
export interface PageTreeWrites {
  create(parentId?: string | null, placement?: PagePlacement): Promise<{ id: string }>;
  move(id: string, parentId: string | null, position: number): Promise<void>;
  /** Moves the page to 已刪除. */
  remove(id: string): Promise<void>;
  unarchive(id: string): Promise<void>;
  restore(id: string): Promise<void>;
  forceDelete(id: string): Promise<void>;
}

export interface PageTreeWritesParts {
  http: HttpClient;
  tree: PageTreeStore;
  meId: string;
  store: Pick<DocumentStoreOverWorkspace, 'renewAccess'>;
  /** Shows a warning in a toast. */
  warn(words: string): void;
  timers?: Pick<Timers, 'after'>;
}

export function createPageTreeWrites({
  http,
  tree,
  store,
  meId,
  warn,
  timers,
}: PageTreeWritesParts): PageTreeWrites {
  const until = (holds: (state: PageTreeState) => boolean) => whenSynced(tree, holds, SYNC_WAIT_MS, timers);
  const lastWrites = new Map<string, Promise<void>>();

  async function whenShown(write: Promise<unknown>, holds: (state: PageTreeState) => boolean): Promise<void> {
    await write;
    await until(holds);
  }

  /** Runs the writes of one page in order, so that a restore is never sent before the delete. */
  function inTurn(id: string, write: () => Promise<void>): Promise<void> {
    const turn = (lastWrites.get(id)?.then(write, write) ?? write()).finally(() => {
      if (lastWrites.get(id) === turn) lastWrites.delete(id);
    });
    lastWrites.set(id, turn);
    return turn;
  }

  function toldIfUnanswered(act: string, id: string, write: () => Promise<void>): Promise<void> {
    const { pages, archived, trash } = tree.getState();
    const row = [...pages, ...archived, ...trash].find((page) => page.id === earlyIds.currentId(id));
    return write().catch((error: unknown) => {
      const words = unansweredLine(error, `${act}「${shownPageTitle(row?.title)}」`);
      if (words) warn(words);
      throw error;
    });
  }

  async function move(id: string, parentId: string | null, position: number): Promise<void> {
    await movePage(http, id, parentId, position);
    // A move may change which Grant List the page uses, and so which rows are synced.
    renewAccessOf(store);
    const [pageId, newParentId] = [earlyIds.currentId(id), parentId && earlyIds.currentId(parentId)];
    await until(({ pages }) => pages.some((page) => page.id === pageId && page.parent_id === newParentId));
  }

  return {
    create(parentId = null, placement) {
      // The new page has no title yet. A page that the person creates in another window soon has one.
      const isSent = (page: SidebarPageRow) =>
        page.user_id === meId &&
        page.parent_id === (parentId && earlyIds.currentId(parentId)) &&
        page.title === '';
      const look = lookForNewPage(http, tree, pageEndpoints.create, isSent, timers);
      return createPage(http, look, parentId, placement);
    },

    move: (id, ...to) => toldIfUnanswered('移動', id, () => move(id, ...to)),
    remove: (id) => inTurn(id, () => whenShown(deletePage(http, id), (lists) => !isOpenable(lists, id))),
    unarchive: (id) =>
      toldIfUnanswered('還原', id, () =>
        whenShown(unarchivePage(http, id), ({ pages }) => holdsPage(pages, id)),
      ),
    restore: (id) =>
      toldIfUnanswered('還原', id, () =>
        inTurn(id, () => whenShown(restorePage(http, id), (lists) => isOpenable(lists, id))),
      ),
    forceDelete: (id) =>
      toldIfUnanswered('永久刪除', id, () =>
        whenShown(forceDeletePage(http, id), ({ trash }) => !holdsPage(trash, id)),
      ),
  };
}

/** A page in 封存 can be deleted too. When restored, it is in 封存 again. */
const isOpenable = (lists: PageTreeState, id: string) =>
  holdsPage(openablePages(lists), earlyIds.currentId(id));
