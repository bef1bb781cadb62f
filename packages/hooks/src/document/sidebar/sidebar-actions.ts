import { documentPathOf } from '@velmora/core/document/page-address';
import type { FlatPageRow } from '@velmora/core/document/tree/page-rows';
import { forceDeleteQuestion } from '@velmora/core/document/tree/sidebar-sections';
import type { AskToConfirm } from '@velmora/core/platform/platform-interfaces';
import { atPress } from '@velmora/core/web/press/at-press';
import type { OpenPageStore } from '../open-page/open-page-store';
import type { PageTreeWrites } from '../tree/page-tree-writes';
import { PAGE_MADE } from '../start/open-created';
import { runSidebarWrite } from './run-sidebar-write';

export interface SidebarActionParts {
  writes: Pick<PageTreeWrites, 'create' | 'unarchive' | 'restore' | 'forceDelete'>;
  openPage: Pick<OpenPageStore, 'getState'>;
  askToConfirm: AskToConfirm;
  /** Whether the sidebar is still mounted. */
  isMounted(): boolean;
  onParentChanged?(id: string, oldParentId: string | null, newParentId: string | null): void;
  /** Opens a new page in 編輯, with the focus in its title. */
  openCreated(id: string): void;
}

/** These functions return nothing. A refusal is only logged, and the sidebar shows what is synced. */
export interface SidebarActions {
  /** Creates a page at the top level of a group. Does nothing if `place` is null, as for 與我共用. */
  createIn(place: string | null): void;
  addChild(parentId: string): void;
  bringBack(row: Pick<FlatPageRow, 'id' | 'parent_id'>, from: 'archived' | 'trash'): void;
  forceDelete(row: Pick<FlatPageRow, 'id' | 'title'>): void;
}

export function createSidebarActions(parts: SidebarActionParts): SidebarActions {
  const { writes, openPage, askToConfirm, isMounted, onParentChanged, openCreated } = parts;
  const selectedId = () => openPage.getState().selectedId;

  /** Must be called during the press, so that the page does not open if the person has gone on. */
  function openerOfNewPage(): (id: string) => void {
    const press = atPress();
    return (id) =>
      press.ifStillWaiting(() => openCreated(id), { title: PAGE_MADE, to: documentPathOf({ id }) });
  }

  /**
   * The pages that are being created. Nothing shows this to the person, so a second press must not create another page.
   */
  const making = new Set<string>();
  async function makeOneIn(where: string, make: () => Promise<void>): Promise<void> {
    if (making.has(where)) return;
    making.add(where);
    await make().finally(() => making.delete(where));
  }

  return {
    createIn: sidebarWrite(async (place) => {
      if (place === null) return;
      const open = openerOfNewPage();
      await makeOneIn(place, async () => open((await writes.create(null, { place })).id));
    }),

    addChild: sidebarWrite((parentId) => {
      const open = openerOfNewPage();
      return makeOneIn(parentId, async () => {
        const { id } = await writes.create(parentId);
        onParentChanged?.(id, null, parentId);
        open(id);
      });
    }),

    bringBack: sidebarWrite(async ({ id, parent_id: parentId }, from) => {
      const press = atPress();
      await (from === 'archived' ? writes.unarchive(id) : writes.restore(id));
      onParentChanged?.(id, null, parentId);
      press.ifStillWaiting(() => openPage.getState().select(id), {
        title: '已還原頁面',
        to: documentPathOf({ id }),
      });
    }),

    forceDelete: sidebarWrite(async ({ id, title }) => {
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
  return (...args) => runSidebarWrite(() => write(...args));
}
