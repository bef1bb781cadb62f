import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { withHeldRows } from '@velmora/core/value/with-held-rows';
import { NO_REACH } from '@velmora/core/document/page-reach';
import type { SidebarSnapshot } from '@velmora/sync/document/sidebar-watch';

/**
 * The Share Root is the page whose Grant List applies to a page. When a page gets its own list or gives it up, its row
 * contains the new Share Root before the person's permissions are updated. Until then, the row keeps the old one, so
 * that a person who may still read the page is not thrown out. If the page is no longer shared, its row disappears.
 *
 * Rows and permissions that have not changed since the last snapshot keep their object.
 */
export function keepShareRoots(): (snapshot: SidebarSnapshot) => SidebarSnapshot {
  let reach = NO_REACH;
  let heldRows: SidebarSnapshot['rows'] = [];

  return (snapshot) => {
    const openableRoots = new Set<string | null>(snapshot.reach.share_roots.map(({ id }) => id));
    const previousRoots = new Map(heldRows.map((row) => [row.id, row.share_root_id]));
    const isReachUnchanged = holdsSameData(snapshot.reach, reach);
    const rows = snapshot.rows.map((row) => {
      const previousRoot = previousRoots.get(row.id);
      const isKept =
        isReachUnchanged &&
        !openableRoots.has(row.share_root_id) &&
        previousRoot !== undefined &&
        openableRoots.has(previousRoot);
      return isKept ? { ...row, share_root_id: previousRoot } : row;
    });
    if (!isReachUnchanged) reach = snapshot.reach;
    heldRows = withHeldRows(heldRows, rows);
    return { ...snapshot, rows: heldRows, reach };
  };
}
