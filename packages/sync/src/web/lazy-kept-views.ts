import { beginWhenReady } from '@velmora/core/async/begin-when-ready';
import type { KeptViews } from '../custom-table/kept-views';

export const warnKeptViewsNotLoaded = (error: unknown): void =>
  console.warn('[sync] the code for the stored copies of views did not load:', error);

/**
 * Stored views whose code is loaded when it is needed. A read waits for the code, and fails if it cannot be loaded.
 * The functions that only report something never fail.
 */
export function lazyKeptViews(keeper: () => Promise<KeptViews>): KeptViews {
  const tell = (report: (loaded: KeptViews) => void) =>
    void keeper().then(report).catch(warnKeptViewsNotLoaded);
  return {
    readCopies: async (...given) => (await keeper()).readCopies(...given),
    readCopy: async (...given) => (await keeper()).readCopy(...given),
    readRows: async (...given) => (await keeper()).readRows(...given),
    readRow: async (...given) => (await keeper()).readRow(...given),
    readViewListInfo: async (...given) => (await keeper()).readViewListInfo(...given),
    readEvents: async (...given) => (await keeper()).readEvents(...given),
    readUndatedLines: async (...given) => (await keeper()).readUndatedLines(...given),
    onScreen: (views) => beginWhenReady(keeper(), (loaded) => loaded.onScreen(views), warnKeptViewsNotLoaded),
    rereadEnded: (views) => tell((loaded) => loaded.rereadEnded(views)),
    opened: (kind, viewId) => tell((loaded) => loaded.opened(kind, viewId)),
    listed: (kind, viewIds) => tell((loaded) => loaded.listed(kind, viewIds)),
  };
}
