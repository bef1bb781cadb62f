import type { RootGroup } from '../page-reach';
import { shownPageTitle } from '../page-title';
import type { SidebarPageRow } from './page-rows';
import { byPosition, isSelfOrDescendant, subtreeOf } from './page-tree';

/** A page with this position becomes the last of its siblings, because the site reduces a position that is too high. */
export const LAST_POSITION = Number.MAX_SAFE_INTEGER;

export type DropPlace = 'before' | 'inside' | 'after';

export interface DropQuestion {
  title: string;
  line: string;
}

export interface ResolvedDrop {
  parentId: string | null;
  /** The index among the new siblings, not counting the dragged page. */
  position: number;
  /** The question that the person must confirm before the move. */
  asks: DropQuestion | null;
}

type Pages = readonly SidebarPageRow[];

/** `offset` is the distance of the pointer from the top of the row. */
export function placeFromOffset(offset: number, height: number): DropPlace {
  if (offset < height / 4) return 'before';
  return offset > (height * 3) / 4 ? 'after' : 'inside';
}

/**
 * Returns where a page is moved if it is dropped on a row. Null if it would not move. `group` is the sidebar section of
 * the row.
 */
export function resolveDrop(
  pages: Pages,
  draggedId: string,
  target: SidebarPageRow,
  place: DropPlace,
  group: RootGroup,
): ResolvedDrop | null {
  const dragged = pageOf(pages, draggedId);
  if (!dragged || dragged.group !== group || draggedId === target.id) return null;

  const parentId = place === 'inside' ? target.id : target.parent_id;
  if (
    parentId === null ? !areUnderSameHeading(target, dragged) : isSelfOrDescendant(pages, draggedId, parentId)
  )
    return null;

  const siblings = pages
    .filter((page) => page.parent_id === parentId)
    .filter((page) => parentId !== null || areUnderSameHeading(page, dragged))
    .sort(byPosition);
  const others = siblings.filter((page) => page !== dragged);
  const targetIndex = others.findIndex(({ id }) => id === target.id);
  // The target may be removed from the tree while the pointer is over it.
  if (place !== 'inside' && targetIndex < 0) return null;
  const position = { inside: 0, before: targetIndex, after: targetIndex + 1 }[place];

  // Siblings may have equal positions, so the place in the list is compared.
  if (position === siblings.indexOf(dragged)) return null;
  return { parentId, position, asks: dropQuestion(pages, draggedId, parentId) };
}

/** A page that is dropped on the empty area of its own section becomes the last top-level page there. */
export function resolveContainerDrop(
  pages: Pages,
  draggedId: string,
  group: RootGroup,
  projectId: string | null,
): ResolvedDrop | null {
  const dragged = pageOf(pages, draggedId);
  if (!dragged || !isUnderHeading(dragged, group, projectId)) return null;
  return { parentId: null, position: LAST_POSITION, asks: null };
}

export function dropQuestion(pages: Pages, draggedId: string, parentId: string | null): DropQuestion | null {
  if (!dropEmptiesLists(pages, draggedId, parentId)) return null;
  const titleOf = (id: string | null) => shownPageTitle(pageOf(pages, id)?.title);
  return {
    title: `要把「${titleOf(draggedId)}」移到「${titleOf(parentId)}」底下嗎？`,
    line: '它的權限清單會清空。',
  };
}

/**
 * If a page is moved below one of another project, the site deletes the Grant Lists of the page and of all pages below
 * it. They then use the list of their new parent.
 */
function dropEmptiesLists(pages: Pages, draggedId: string, parentId: string | null): boolean {
  const dragged = pageOf(pages, draggedId);
  const parent = pageOf(pages, parentId);
  if (!dragged || !parent || parent.project?.id === dragged.project?.id) return false;
  return subtreeOf(pages, dragged).some((page) => !page.follows);
}

const pageOf = (pages: Pages, id: string | null) => pages.find((page) => page.id === id);

const areUnderSameHeading = (page: SidebarPageRow, other: SidebarPageRow) =>
  isUnderHeading(page, other.group, other.project?.id ?? null);

const isUnderHeading = (page: SidebarPageRow, group: RootGroup, projectId: string | null) =>
  page.group === group && (group !== 'project' || (page.project?.id ?? null) === projectId);
