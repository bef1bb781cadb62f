/*
 * Gives out page bodies at once and moves each to the local database when it is loaded. Until
 * then, or if the database cannot be opened, a body works from the site alone.
 */
import {
  type PageBodySource,
  type ReadPageFromSite,
  siteOnlyPageBody,
} from '@velmora/core/document/page-body-source';
import type { PageBodies } from '@velmora/sync/document/page-bodies';
import type { OfflineMarks } from '../actions/offline-mark-slice';

export interface OpenPageBodies extends Pick<PageBodies, 'bodyOf'> {
  marks: OfflineMarks;
}

/**
 * For a new page, which can be written while the local database is still being opened. `opened` resolves to null if that
 * fails.
 */
export function latePageBodies(
  opened: () => Promise<PageBodies | null>,
  readServer: ReadPageFromSite,
): OpenPageBodies {
  return {
    bodyOf(pageId) {
      // `load` replaces this, and `follow` uses whichever source is set when it is called.
      let source: PageBodySource = siteOnlyPageBody(pageId, readServer);
      return {
        async load() {
          source = (await opened())?.bodyOf(pageId) ?? source;
          return source.load();
        },
        readSite: () => readServer(pageId),
        follow: (apply) => source.follow(apply),
      };
    },
    marks: {
      // Without a database a page counts as unmarked, but setting a mark throws, so that it does
      // not seem to be kept.
      isMarked: async (pageId) => (await opened())?.marks.isMarked(pageId) ?? false,
      async setMarked(pageId, marked) {
        const bodies = await opened();
        if (!bodies) throw new Error('The local database is not open.');
        await bodies.marks.setMarked(pageId, marked);
      },
    },
  };
}
