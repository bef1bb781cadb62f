/*
 * Collects what the document feature needs to start in the web app: the queue of child blocks, the
 * connectivity and the access to the local store. The object is memoized, so it stays the same
 * until the page services, the connectivity or the user changes.
 */
import { createWebConnectivity } from '@velmora/core/web/platform/web-connectivity';
import { windowChildBlocks } from '@velmora/core/web/document/window-child-blocks';
import type { DocumentStartup } from '@velmora/hooks/document/start/document-startup';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { useOnline } from '@velmora/shell/frame/offline/use-online';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useMemo } from 'react';

export function useDocumentStartup(): DocumentStartup {
  const page = usePageServices();
  // Without workspace services this is undefined, and the memo below creates a web connectivity
  // instead.
  const connectivity = useWorkspaceServices()?.connectivity;
  const meId = useWorkspacePage().pageData.currentUser.id;

  return useMemo(
    () => ({
      linkQueue: windowChildBlocks,
      connectivity: connectivity ?? createWebConnectivity(),

      // The store is handed out only after it has been opened for this person.
      async openLocalDocumentStore(personId) {
        const store = await page.documentStore();
        await store.open(personId);
        return store;
      },

      // Nothing waits for the connection, so a failure is only logged and does not stop the start.
      connectPageSync() {
        page
          .documentStore()
          .then((store) => store.connect(meId))
          .catch((error) => console.warn('[document] the page sync did not connect:', error));
      },
    }),
    [page, connectivity, meId],
  );
}

export const useDocumentOnline = () => useOnline(useDocumentStartup().connectivity);
