/*
 * Derives a person's reach over pages from ownership and project membership alone, without asking
 * any Grant List. The same page list answers both whether one page may be opened and what the
 * whole reach is.
 */
import type { PageReach } from '@velmora/core/document/page-reach';
import type { SiteTables, SyncedRow } from '../../kit/feature';
import { projectIdsOf } from '../../shared/projects';

type PageRow = SyncedRow<'document_pages'>;

/** The person's own pages and those of their projects. */
export function pagesOf(tables: SiteTables, personId: string): PageRow[] {
  const projects = projectIdsOf(tables, personId);
  return tables.document_pages
    .all()
    .filter((page) => page.owner_id === personId || projects.has(page.project_id ?? ''));
}

/**
 * An id of another type than string matches no page, so the answer is false.
 */
export const mayOpenPage = (tables: SiteTables, personId: string, pageId: unknown): boolean =>
  pagesOf(tables, personId).some(({ id }) => id === pageId);

/** What the person may do among those pages: all of it with their own, and edit the rest. */
export function pageReachOf(tables: SiteTables, personId: string): PageReach {
  const pages = pagesOf(tables, personId);
  const isOwn = (page: PageRow) => page.owner_id === personId;
  const owners = new Set(pages.map((page) => page.owner_id));
  const projects = new Set(pages.map((page) => page.project_id));

  // For example, a colleague's page in a shared project gives 'edit', no deletion and the group
  // 'project'. The person's own page there gives 'manage' and deletion, but its group is still
  // 'project'.
  return {
    share_roots: onePer(pages, 'share_root_id').map((page) => ({
      id: page.share_root_id!,
      word: isOwn(page) ? 'manage' : 'edit',
      can_delete: isOwn(page),
    })),
    trees: onePer(pages, 'root_id').map((page) => ({
      root_id: page.root_id!,
      group: page.project_id ? 'project' : isOwn(page) ? 'private' : 'shared',
      project_id: page.project_id ?? null,
    })),
    projects: named(tables.projects.all().filter(({ id }) => projects.has(id))),
    people: named(tables.people.all().filter(({ id }) => owners.has(id))),
  };
}

/** The first page of each value that the column holds. */
function onePer(pages: PageRow[], column: 'share_root_id' | 'root_id'): PageRow[] {
  // Rows with an empty column are skipped, which is why the callers can treat the id as present.
  const found = new Map<string, PageRow>();
  for (const page of pages) {
    const value = page[column];
    if (value && !found.has(value)) found.set(value, page);
  }
  return [...found.values()];
}

/**
 * Copies just these two fields, so other columns of projects and people stay out of the answer.
 */
const named = (rows: { id: string; name: string }[]) => rows.map(({ id, name }) => ({ id, name }));
