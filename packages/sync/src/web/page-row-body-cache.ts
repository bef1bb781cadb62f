import { createLazyRowBodyCache } from './lazy-row-body-cache';

const page = createLazyRowBodyCache(async () => {
  const [{ pageLocalWorkspaceStore }, { rowBodyCacheOver }] = await Promise.all([
    import('./page-local-workspace-store'),
    import('../custom-table/row-body-cache-over'),
  ]);
  return rowBodyCacheOver(pageLocalWorkspaceStore);
});

export const pageRowBodyCache = page.cache;
/** Stops it for good, because the page is left after its store was cleared. */
export const stopPageRowBodyCache = page.stop;
