/*
 * Runs the sidebar actions that bring a page back or delete it for good. Each one is wrapped by
 * `sidebarWrite`, so the caller gets nothing to await and a failure ends in the log. The steps
 * after a request depend on its success: a rejected write skips the change of the parent and of
 * the open page.
 */
import { documentPathOf } from '@velmora/core/document/page-address';
import type { FlatPageRow } from '@velmora/core/document/tree/page-rows';
import { forceDeleteQuestion } from '@velmora/core/document/tree/sidebar-sections';
import type { AskToConfirm } from '@velmora/core/platform/platform-interfaces';
import { atPress } from '@velmora/core/web/press/at-press';
import type { OpenPageStore } from '../open-page/open-page-store';
import type { PageTreeWrites } from '../tree/page-tree-writes';
import { runSidebarWrite } from './run-sidebar-write';

export interface SidebarActionParts {
  writes: Pick<PageTreeWrites, 'unarchive' | 'restore' | 'forceDelete'>;
  openPage: Pick<OpenPageStore, 'getState'>;
  askToConfirm: AskToConfirm;
  /** Whether the sidebar is still mounted. */
  isMounted(): boolean;
  onParentChanged?(id: string, oldParentId: string | null, newParentId: string | null): void;
}

/** These functions return nothing. A refusal is only logged, and the sidebar shows what is synced. */
export interface SidebarActions {
  bringBack(row: Pick<FlatPageRow, 'id' | 'parent_id'>, from: 'archived' | 'trash'): void;
  forceDelete(row: Pick<FlatPageRow, 'id' | 'title'>): void;
}

export function createSidebarActions(parts: SidebarActionParts): SidebarActions {
  const { writes, openPage, askToConfirm, isMounted, onParentChanged } = parts;
  const selectedId = () => openPage.getState().selectedId;

  return {
    bringBack: sidebarWrite(async ({ id, parent_id: parentId }, from) => {
      // Taken before the request, so that it belongs to the press itself. Whether the page may
      // still be opened is decided through it after the wait.
      const press = atPress();
      await (from === 'archived' ? writes.unarchive(id) : writes.restore(id));
      // The old parent is null because there is no link to remove, only one to add in `parentId`.
      onParentChanged?.(id, null, parentId);
      press.ifStillWaiting(() => openPage.getState().select(id), {
        title: '已還原頁面',
        to: documentPathOf({ id }),
      });
    }),

    forceDelete: sidebarWrite(async ({ id, title }) => {
      // `isMounted` is read after the answer, because the sidebar can disappear while the question
      // is open. In that case even a yes deletes nothing.
      if (!(await askToConfirm.ask(forceDeleteQuestion(title))) || !isMounted()) return;
      await writes.forceDelete(id);
      // oxlint-disable-next-line velmora/late-move -- the page on the screen no longer exists
      if (isMounted() && selectedId() === id) openPage.getState().select(null);
    }),
  };
}

function sidebarWrite<Args extends unknown[]>(
  write: (...args: Args) => Promise<void>,
): (...args: Args) => void {
  // The write is an async function, so whatever it throws becomes a rejection that
  // `runSidebarWrite` logs.
  return (...args) => runSidebarWrite(() => write(...args));
}
