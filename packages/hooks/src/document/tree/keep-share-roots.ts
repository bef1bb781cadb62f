import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { NO_REACH } from '@velmora/core/document/page-reach';
import type { SidebarSnapshot } from '@velmora/sync/document/sidebar-watch';

/**
 * The Share Root is the page whose Grant List applies to a page. When a page gets its own list or gives it up, its row
 * contains the new Share Root before the person's permissions are updated. Until then, the row keeps the old one, so
 * that a person who may still read the page is not thrown out. If the page is no longer shared, its row disappears.
 */
export function keepShareRoots(): (snapshot: SidebarSnapshot) => SidebarSnapshot {
  let reach = NO_REACH;
  let reachedBy = new Map<string, string | null>();

  return (snapshot) => {
    const isReached = new Set<string | null>(snapshot.reach.share_roots.map(({ id }) => id));
    const isSameReach = holdsSameData(snapshot.reach, reach);
    const rows = snapshot.rows.map((row) => {
      const before = reachedBy.get(row.id);
      const isKept =
        isSameReach && !isReached.has(row.share_root_id) && before !== undefined && isReached.has(before);
      return isKept ? { ...row, share_root_id: before } : row;
    });
    reach = snapshot.reach;
    reachedBy = new Map(rows.map((row) => [row.id, row.share_root_id]));
    return { ...snapshot, rows };
  };
}
