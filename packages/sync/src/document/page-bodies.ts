import type { PageBodySource, ReadPageFromSite } from '@velmora/core/document/page-body-source';
import { createKeptOfflinePages, type KeptOfflinePages } from './kept-offline-pages';
import type { DocumentStoreOverWorkspace } from './local-document-store';
import { createLocalPageBody } from './local-page-body';
import { deviceHoldsBody } from './page-body-reads';

export interface PageBodies {
  /** Returns a new source at each call: make one for each opening of a page. */
  bodyOf(pageId: string): PageBodySource;
  /** Whether the page can be read offline. */
  holdsBody(pageId: string): Promise<boolean>;
  marks: KeptOfflinePages;
  stop(): void;
}

/** The one entry to the page bodies of this device. Throws while the store is not open. */
export function openPageBodies(
  store: Pick<DocumentStoreOverWorkspace, 'database' | 'connectedAt'>,
  online: () => boolean,
  readServer: ReadPageFromSite,
): PageBodies {
  const rows = store.database();
  const kept = createKeptOfflinePages({
    rows,
    streams: rows,
    now: () => new Date(),
    connectedAt: () => store.connectedAt(),
    isCleared() {
      try {
        return store.database() !== rows;
      } catch {
        return true;
      }
    },
  });
  void kept.start();

  return {
    bodyOf: (pageId) => createLocalPageBody({ rows, kept, online, pageId, readServer }),
    holdsBody: (pageId) => deviceHoldsBody(rows, pageId),
    marks: kept,
    stop: kept.stop,
  };
}
