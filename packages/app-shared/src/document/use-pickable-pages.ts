import { failedRead, heldRows, READING, type Read } from '@velmora/core/async/read';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { sidebarListsOf } from '@velmora/hooks/document/tree/sidebar-lists';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useEffect, useState } from 'react';

export type PickablePages = Read<readonly SidebarPageRow[]>;

/** The pages that the person can see, kept up to date. They come from the local database, so this works in any app. */
export function usePickablePages(): PickablePages {
  const services = usePageServices();
  const meId = useWorkspacePage().pageData.currentUser.id;
  const [pickable, setPickable] = useState<PickablePages>(READING);

  useEffect(() => {
    let isStopped = false;
    let stopWatch = () => {};
    const fail = () => setPickable(failedRead('無法載入文件，請關閉後再試一次。'));

    async function watch(): Promise<void> {
      const store = await services.documentStore();
      await store.open(meId);
      if (isStopped) return;
      stopWatch = store.watchSidebar(
        (snapshot) => setPickable(heldRows(sidebarListsOf(snapshot, meId).pages, snapshot.caughtUp)),
        fail,
      );
      // Outside the document app, the pages have not been synced yet.
      await store.connect(meId);
    }

    watch().catch((error) => {
      if (isStopped) return;
      console.warn('[document] the pages to pick from could not be read:', error);
      fail();
    });
    return () => {
      isStopped = true;
      stopWatch();
    };
  }, [services, meId]);

  return pickable;
}
