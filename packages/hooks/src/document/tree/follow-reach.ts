import type { SidebarSnapshot } from '@velmora/sync/document/sidebar-watch';

/**
 * The rows of a page arrive as soon as a colleague shares or moves it. But which pages the person may open ("the
 * reach") is only updated with a new Sync Token, which can take minutes. Until then, the page would be hidden or shown
 * in its old project. The returned function gets each snapshot and calls `renew` when it finds a new difference of this
 * kind. For a difference that remains, it is only called once, because it would otherwise be called without end.
 */
export function followReach(meId: string, renew: () => void): (snapshot: SidebarSnapshot) => void {
  let known = new Set<string>();
  return (snapshot) => {
    if (!snapshot.caughtUp) return;
    const differences = differencesOf(snapshot, meId);
    const hasNew = [...differences].some((difference) => !known.has(difference));
    known = differences;
    if (hasNew) renew();
  };
}

function differencesOf({ rows, reach }: SidebarSnapshot, meId: string): Set<string> {
  const shareRoots = new Set<string | null>(reach.share_roots.map(({ id }) => id));
  const trees = new Map(reach.trees.map((tree) => [tree.root_id, tree]));
  const differences = new Set<string>();
  for (const row of rows) {
    if (row.deleted_at) continue;
    const isOwned = row.owner_id === meId;
    if (!isOwned && !shareRoots.has(row.share_root_id)) differences.add(`shared ${row.share_root_id}`);

    const tree = trees.get(row.root_id ?? row.id);
    if (!tree) continue;
    const wasHandedOver = row.project_id === null && isOwned !== (tree.group === 'private');
    if (wasHandedOver || tree.project_id !== row.project_id)
      differences.add(`placed ${tree.root_id} ${row.project_id} ${row.owner_id}`);
  }
  return differences;
}
