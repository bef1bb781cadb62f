/*
 * Gives the page its table change marks, whose source over the workspace store is only imported
 * when the callback runs.
 */
import { createLazyTableChangeMarks } from './lazy-table-change-marks';

export const pageTableChangeMarks = createLazyTableChangeMarks(async () => {
  const [{ pageLocalWorkspaceStore }, { tableChangeMarkSourceOver }] = await Promise.all([
    import('./page-local-workspace-store'),
    import('../custom-table/watch-table-change-mark'),
  ]);
  return tableChangeMarkSourceOver(pageLocalWorkspaceStore);
});
