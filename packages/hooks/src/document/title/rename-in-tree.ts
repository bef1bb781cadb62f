import { renamePage } from '@velmora/core/document/page-requests';
import { asSyncedPageTime } from '@velmora/core/document/page-time';
import { earlyIds } from '@velmora/core/http/early-ids';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Timers } from '@velmora/core/time/timers';
import type { PageTreeStore } from '../tree/page-tree-store';
import { SYNC_WAIT_MS, whenSynced } from '../tree/when-synced';
import type { OnRenamed } from './page-rename';
import type { PageTitleParts } from './page-title-store';

/** The site cannot be asked for the title of a page, so the synced rows tell whether a colleague has renamed it. */
export const renameInTree =
  (http: HttpClient, tree: PageTreeStore, timers?: Pick<Timers, 'after'>): PageTitleParts['rename'] =>
  async (id, title, isKnown) => {
    const newTitle = () => {
      const now = tree.getState().pages.find((page) => page.id === earlyIds.now(id))?.title;
      return now && !isKnown(now) ? now : null;
    };
    // An earlier try to send this title may have failed long ago.
    let titleNow = newTitle() ?? title;
    if (titleNow !== title) return { title: titleNow, editedAt: null };
    // The later looks come after longer pauses, in which the row has had its time to sync.
    let waitMs = SYNC_WAIT_MS;
    const look = async () => {
      await whenSynced(tree, () => newTitle() !== null, waitMs, timers);
      waitMs = 0;
      titleNow = newTitle() ?? title;
      return newTitle() !== null;
    };
    const editedAt = await renamePage(http, id, title, look);
    return { title: titleNow, editedAt };
  };

export const renamedInTree =
  (tree: Pick<PageTreeStore, 'getState'>): OnRenamed =>
  (title, pageId, editedAt) =>
    tree
      .getState()
      .patchRow(pageId, editedAt ? { title, updated_at: asSyncedPageTime(editedAt) } : { title });
