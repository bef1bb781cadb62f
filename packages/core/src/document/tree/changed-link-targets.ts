import type { SidebarPageRow } from './page-rows';

type LinkTarget = Pick<SidebarPageRow, 'id' | 'title' | 'slug'>;

/** The pages whose links must be drawn again, because their title or address has changed. */
export function changedLinkTargets(
  previous: readonly LinkTarget[],
  next: readonly LinkTarget[],
): Set<string> {
  const unmatched = new Map(previous.map((page) => [page.id, page]));
  const changed = new Set<string>();
  for (const { id, title, slug } of next) {
    const before = unmatched.get(id);
    if (!before || before.title !== title || before.slug !== slug) changed.add(id);
    unmatched.delete(id);
  }
  for (const id of unmatched.keys()) changed.add(id);
  return changed;
}
