import type { PageDriver } from '../tab-page/page-driver';
import { cutPageText, MOST_PAGE_CHARACTERS } from './cut-page-text';
import { lineOf } from './line-of';
import { INTERACTIVE_ROLES, type PageNode, TYPED_ROLES, walk } from './page-node';
import { treeOf } from './page-tree';

const MOST_FOUND = 20;
/**
 * Names on a page can have any length. Name and value are shortened separately, so that the reference at the end of
 * the line stays.
 */
const MOST_PART_CHARACTERS = MOST_PAGE_CHARACTERS / MOST_FOUND / 2;

/**
 * Returns the lines of the interactive elements whose name or value contains the query, ignoring case. The value of a
 * field in which a person types is not searched.
 */
export async function findInPage(driver: PageDriver, query: string): Promise<string[]> {
  const wanted = query.toLowerCase();
  const holdsQuery = (text: string) => text.toLowerCase().includes(wanted);
  const isFound = ({ ignored, role, backendNodeId, name, value }: PageNode) =>
    !ignored &&
    INTERACTIVE_ROLES.has(role) &&
    backendNodeId !== undefined &&
    (holdsQuery(name) || (!TYPED_ROLES.has(role) && holdsQuery(value)));

  const cut = (text: string) => cutPageText(text, MOST_PART_CHARACTERS);
  const lines: string[] = [];
  for (const { node } of walk(await treeOf(driver), isFound)) {
    lines.push(lineOf(driver, node, cut));
    if (lines.length === MOST_FOUND) break;
  }
  return lines;
}
