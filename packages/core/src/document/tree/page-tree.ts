import { holdsSameData } from '../../value/holds-same-data';
import type { SidebarPageRow } from './page-rows';

export type Nested<Row> = Row & { children: Nested<Row>[] };
export type PageTreeNode = Nested<SidebarPageRow>;

type Linked = Pick<SidebarPageRow, 'id' | 'parent_id'>;
type Placed = Pick<SidebarPageRow, 'position'>;

export const byPosition = (first: Placed, second: Placed) => first.position - second.position;

/** Returns the top-level pages. A page whose parent the person may not see is one of them. */
export function nestByParent<Row extends Linked & Placed>(rows: readonly Row[]): Nested<Row>[] {
  const nodes = rows.map((row): Nested<Row> => ({ ...row, children: [] })).sort(byPosition);
  const byId = new Map(nodes.map((node) => [node.id, node]));
  const roots: Nested<Row>[] = [];
  for (const node of nodes) {
    const parent = node.parent_id === null ? undefined : byId.get(node.parent_id);
    (parent?.children ?? roots).push(node);
  }
  return roots;
}

/**
 * Whether two lists give the same tree. A tree does not show when its pages were changed, which is new at each save while
 * a person types.
 */
export const giveSameTree = (pages: readonly SidebarPageRow[], others: readonly SidebarPageRow[]): boolean =>
  pages.length === others.length &&
  pages.every((page, at) => {
    const other = others[at]!;
    return page === other || holdsSameData({ ...page, updated_at: null }, { ...other, updated_at: null });
  });

/** The page itself, then all pages below it, level by level. */
export function subtreeOf<Row extends Linked>(pages: readonly Row[], top: Row): Row[] {
  const childrenOf = new Map<string | null, Row[]>();
  for (const page of pages) {
    const siblings = childrenOf.get(page.parent_id);
    if (siblings) siblings.push(page);
    else childrenOf.set(page.parent_id, [page]);
  }
  // Iterating over a Map includes the entries that are added during the loop.
  const found = new Map([[top.id, top]]);
  for (const id of found.keys()) {
    for (const child of childrenOf.get(id) ?? []) if (!found.has(child.id)) found.set(child.id, child);
  }
  return [...found.values()];
}

export const isSelfOrDescendant = (pages: readonly Linked[], ancestorId: string, nodeId: string) =>
  nodeId === ancestorId || buildBreadcrumb(pages, nodeId).some((page) => page.parent_id === ancestorId);

/** The pages from the highest visible ancestor down to the page itself. */
export function buildBreadcrumb<Row extends Linked>(pages: readonly Row[], id: string | null): Row[] {
  const byId = new Map<string | null, Row>(pages.map((page) => [page.id, page]));
  const met = new Set<Row>();
  for (let page = byId.get(id); page && !met.has(page); page = byId.get(page.parent_id)) met.add(page);
  return [...met].reverse();
}
