import type { Site } from '../../../kit/site';
import { pageRights } from '../page-rights';
import { belongingOf, pageOf, toTheSecond, type PageRow } from '../page-row';
import { withInheritedColumns } from './subtree';

export interface NewPage {
  id?: string;
  title?: string;
  /** The person who creates the page. They also own it if it is at the top level. */
  personId: string;
  parentId?: string | null;
  /** Only for a top-level page. None means 私人. */
  projectId?: string | null;
  /** Without it, the page is added after its siblings. */
  position?: number;
}

/** Stores a page with no body. A child follows its parent's list; a top-level page gets the starting list. */
export function addPage(site: Site, asked: NewPage): PageRow {
  const { id = crypto.randomUUID(), title = '', personId, parentId = null, projectId = null } = asked;
  const time = toTheSecond(site.time());
  const page = site.tables.document_pages.put(
    withInheritedColumns(parentId === null ? null : pageOf(site, parentId), {
      id,
      parent_id: parentId,
      inherits: 1,
      title,
      position: asked.position ?? nextPositionUnder(site, parentId),
      user_id: personId,
      owner_id: personId,
      project_id: projectId,
      settings: '{}',
      created_at: time,
      updated_at: time,
    }),
  );
  if (parentId === null) pageRights.lists.set(site, id, pageRights.lists.starting(site, belongingOf(page)));
  return page;
}

const nextPositionUnder = ({ tables }: Site, parentId: string | null) =>
  tables.document_pages
    .where({ parent_id: parentId })
    .reduce((next, { position }) => Math.max(next, (position ?? 0) + 1), 0);
