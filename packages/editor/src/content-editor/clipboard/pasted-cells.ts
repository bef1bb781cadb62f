import { Fragment, Slice, type Node } from '@tiptap/pm/model';

const isCell = ({ type }: Node) => /cell/.test(String(type.spec.tableRole));

export function countCells(nodes: readonly Node[]): number {
  let count = 0;
  for (const node of nodes) {
    if (isCell(node)) count += 1;
    else node.descendants((inner) => void (count += Number(isCell(inner))));
  }
  return count;
}

/** Whether there is no text beside the cells. */
export const isOnlyCells = (blocks: readonly Node[]) =>
  blocks.every((node) => node.type.spec.tableRole || !node.textContent);

/** Returns the lines of a paste as paragraphs. */
export function linesOf({ content }: Slice): Fragment {
  const lines: Node[] = [];
  content.descendants((node) => {
    if (node.isTextblock) lines.push(node.type.schema.nodes.paragraph!.create(null, node.content));
    return !node.isTextblock;
  });
  return Fragment.from(lines);
}

/** A single cell, as a spreadsheet copies it, is pasted as its text. Any other paste is returned as it is. */
export function textOfOneCell(slice: Slice): Slice {
  const blocks = slice.content.content;
  const isOneCell = countCells(blocks) === 1 && isOnlyCells(blocks) && !blocks.some((node) => node.isLeaf);
  return isOneCell ? Slice.maxOpen(linesOf(slice)) : slice;
}
