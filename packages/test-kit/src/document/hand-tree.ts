import { createPageTreeStore } from '@velmora/hooks/document/tree/page-tree-store';
import type { SidebarSnapshot, TreeRow } from '@velmora/sync/document/sidebar-watch';
import { ME, snapshotOf } from './page-records';

/** A tree store that has started. The test gives it each new snapshot with `sync`. */
export async function openHandTree(rows: TreeRow[] = [], own: Partial<SidebarSnapshot> = {}) {
  let tell = (_snapshot: SidebarSnapshot) => {};
  const sync = (next: TreeRow[], more?: Partial<SidebarSnapshot>) => tell(snapshotOf(next, more));
  const tree = createPageTreeStore({
    meId: ME,
    store: {
      open: async () => {},
      renewAccess: async () => {},
      watchSidebar(onSnapshot) {
        tell = onSnapshot;
        sync(rows, own);
        return () => {};
      },
    },
  });
  await tree.getState().start();
  return { tree, sync };
}
