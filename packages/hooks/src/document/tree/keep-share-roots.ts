import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { NO_REACH } from '@velmora/core/document/page-reach';
import type { SidebarSnapshot } from '@velmora/sync/document/sidebar-watch';

/**
 * When a page is given a Grant List of its own, or gives it up, its row names the new Share Root before the reach does.
 * Until a new reach has come, such a row keeps the Share Root by which the person reached it, so that nobody who may
 * still read the page is thrown out of it. A page that is no longer shared leaves with its row.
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
