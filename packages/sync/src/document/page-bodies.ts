import type { PageBodySource, ReadPageFromSite } from '@velmora/core/document/page-body-source';
import { createKeptOfflinePages, type KeptOfflinePages } from './kept-offline-pages';
import type { DocumentStoreOverWorkspace } from './local-document-store';
import { createLocalPageBody } from './local-page-body';
import { deviceHoldsBody } from './page-body-reads';

export interface PageBodies {
  /** Returns a new source at each call. Each opening of a page needs its own. */
  bodyOf(pageId: string): PageBodySource;
  /** Returns whether the page can be read without a connection. */
  holdsBody(pageId: string): Promise<boolean>;
  marks: KeptOfflinePages;
  stop(): void;
}

/** All access to the document bodies on this device goes through this. Throws while the store is not open. */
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
