import type { PageTreeNode } from './page-tree';

export interface ShownTreeRow {
  page: PageTreeNode;
  /** 0 for a top-level page. */
  depth: number;
}

/** The visible rows of a tree from top to bottom. Pages below a collapsed one are left out. */
export function shownTreeRows(roots: readonly PageTreeNode[], folded: ReadonlySet<string>): ShownTreeRow[] {
  const rows: ShownTreeRow[] = [];
  function walk(pages: readonly PageTreeNode[], depth: number): void {
    for (const page of pages) {
      rows.push({ page, depth });
      if (!folded.has(page.id)) walk(page.children, depth + 1);
    }
  }
  walk(roots, 0);
  return rows;
}

const INDENT_STEP = 14;
const INDENT_BASE = 4;
/** Deeper rows are indented no further, because their titles would not fit into the sidebar. */
const DEEPEST_INDENT = 10;

/** In pixels. */
export const indentOf = (depth: number) => INDENT_STEP * Math.min(depth, DEEPEST_INDENT) + INDENT_BASE;
