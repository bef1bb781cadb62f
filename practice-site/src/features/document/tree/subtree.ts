import type { Site } from '../../../kit/site';
import { pageOf, shareRootIdOf, type PageRow } from '../page-row';

/** A page and every page under it, including archived and deleted ones. A parent comes before its children. */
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

/**
 * Updates the columns that a page and its subtree take from their parents. Call it after a page got another parent,
 * owner, place or Grant List.
 */
export function updateInheritedColumns(site: Site, id: string): void {
  for (const page of subtreeOf(site, id)) {
    const parent = page.parent_id ? pageOf(site, page.parent_id) : null;
    site.tables.document_pages.put(withInheritedColumns(parent, page));
  }
}

/** Returns the page with the columns that it takes from its parent, or with those of a top-level page. */
export function withInheritedColumns(parent: PageRow | null, page: PageRow): PageRow {
  if (!parent) return { ...page, root_id: page.id, share_root_id: page.id, inherits: 0 };
  return {
    ...page,
    root_id: parent.root_id ?? parent.id,
    owner_id: parent.owner_id ?? null,
    project_id: parent.project_id ?? null,
    share_root_id: page.inherits ? shareRootIdOf(parent) : page.id,
    public_at: (page.inherits ? parent : page).public_at ?? null,
  };
}
