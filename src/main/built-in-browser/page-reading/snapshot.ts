import type { PageDriver } from '../tab-page/page-driver';
import { cutPageText, MOST_PAGE_CHARACTERS } from './cut-page-text';
import { lineOf } from './line-of';
import { INTERACTIVE_ROLES, type PageNode, walk } from './page-node';
import { treeOf } from './page-tree';

const OUTLINE_ROLES = new Set(['heading', 'dialog', 'alertdialog']);

const FILTERS = {
  // Includes the frames that were not read, so that the agent knows why it finds nothing there.
  interactive: ({ role, frameNote }: PageNode) =>
    INTERACTIVE_ROLES.has(role) || OUTLINE_ROLES.has(role) || frameNote !== undefined,
  all: ({ ignored }: PageNode) => !ignored,
};

/** The page's accessibility tree as indented lines, or only the part at `ref`. Returns null if `ref` is stale. */
export async function snapshot(
  driver: PageDriver,
  filter: keyof typeof FILTERS,
  ref?: string,
): Promise<string | null> {
  const roots = await treeOf(driver);
  const starts = ref === undefined ? roots : startAt(roots, driver.nodeOf(ref));
  if (!starts) return null;

  const lines: string[] = [];
  let length = -1;
  for (const { node, depth } of walk(starts, FILTERS[filter])) {
    const line = '  '.repeat(depth) + lineOf(driver, node);
    lines.push(line);
    length += line.length + 1;
    if (length > MOST_PAGE_CHARACTERS) break;
  }
  return cutPageText(lines.join('\n'));
}

function startAt(roots: PageNode[], backendNodeId: number | undefined): PageNode[] | null {
  if (backendNodeId === undefined) return null;
  const [found] = walk(roots, (node) => node.backendNodeId === backendNodeId);
  return found ? [found.node] : null;
}
