import { createLazyRowBodyCache } from './lazy-row-body-cache';

const page = createLazyRowBodyCache(async () => {
  const [{ pageLocalWorkspaceStore }, { rowBodyCacheOver }] = await Promise.all([
    import('./page-local-workspace-store'),
    import('../custom-table/row-body-cache-over'),
  ]);
  return rowBodyCacheOver(pageLocalWorkspaceStore);
});

export const pageRowBodyCache = page.cache;
/** Cannot be undone: the page is left once its store has been emptied. */
export const stopPageRowBodyCache = page.stop;
