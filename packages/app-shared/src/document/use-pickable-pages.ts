import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { sidebarListsOf } from '@velmora/hooks/document/tree/sidebar-lists';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useEffect, useState } from 'react';

export interface PickablePages {
  /** Null while they are being read. */
  pages: readonly SidebarPageRow[] | null;
  failed: boolean;
}

/** The pages that the person can see, kept up to date. They come from the local database, so this works in any app. */
export function usePickablePages(): PickablePages {
  const services = usePageServices();
  const meId = useWorkspacePage().pageData.currentUser.id;
  const [pickable, setPickable] = useState<PickablePages>({ pages: null, failed: false });

  useEffect(() => {
    let isStopped = false;
    let stopWatch = () => {};
    const fail = () => setPickable({ pages: null, failed: true });

    async function watch(): Promise<void> {
      const store = await services.documentStore();
      await store.open(meId);
      if (isStopped) return;
      stopWatch = store.watchSidebar(
        (snapshot) => setPickable({ pages: sidebarListsOf(snapshot, meId).pages, failed: false }),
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
