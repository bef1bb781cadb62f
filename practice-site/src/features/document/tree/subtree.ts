import type { Site } from '../../../kit/site';
import { pageOf, shareRootIdOf, type PageRow } from '../page-row';

/** A page and every page under it, also those put away. A father comes before its children. */
export function subtreeOf(site: Site, id: string): PageRow[] {
  const children = new Map<unknown, PageRow[]>();
  for (const page of site.tables.document_pages.all()) {
    const siblings = children.get(page.parent_id);
    if (siblings) siblings.push(page);
    else children.set(page.parent_id, [page]);
  }
  const pages = [pageOf(site, id)];
  for (const page of pages) pages.push(...(children.get(page.id) ?? []));
  return pages;
}

/** Brings what pages take from their fathers in line, after a page has changed its father, its tree or its list. */
export function settleSubtree(site: Site, id: string): void {
  for (const page of subtreeOf(site, id)) {
    const father = page.parent_id ? pageOf(site, page.parent_id) : null;
    site.tables.document_pages.put(settledUnder(father, page));
  }
}

export function settledUnder(father: PageRow | null, page: PageRow): PageRow {
  if (!father) return { ...page, root_id: page.id, share_root_id: page.id, inherits: 0 };
  return {
    ...page,
    root_id: father.root_id ?? father.id,
    owner_id: father.owner_id ?? null,
    project_id: father.project_id ?? null,
    share_root_id: page.inherits ? shareRootIdOf(father) : page.id,
    public_at: (page.inherits ? father : page).public_at ?? null,
  };
}
