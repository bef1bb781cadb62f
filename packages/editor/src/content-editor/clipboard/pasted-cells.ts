import { Fragment, Slice, type Node } from '@tiptap/pm/model';
import { itemMark } from './clipboard-text';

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

/** Returns the lines of a paste as paragraphs. Those of a numbered list keep their numbers as text. */
export function linesOf({ content, openStart }: Slice): Fragment {
  const lines: Node[] = [];
  let number = '';
  content.descendants((node, _pos, parent, index) => {
    const { schema, spec } = node.type;
    // Around a word that was copied from an item, there is a list with only that item.
    if (parent?.type.name === 'orderedList' && (openStart === 0 || parent.childCount > 1))
      number = itemMark(parent, node, index).text;
    if (!node.isTextblock) return true;
    const texts = spec.code
      ? node.textContent.split('\n').map((line) => Fragment.from(line ? schema.text(line) : null))
      : [node.content];
    if (number) texts[0] = Fragment.from(schema.text(number)).append(texts[0]!);
    number = '';
    lines.push(...texts.map((text) => schema.nodes.paragraph!.create(null, text)));
    return false;
  });
  return Fragment.from(lines);
}

/** A single cell, as a spreadsheet copies it, is pasted as its text. Any other paste is returned as it is. */
export function textOfOneCell(slice: Slice): Slice {
  const blocks = slice.content.content;
  const isOneCell = countCells(blocks) === 1 && isOnlyCells(blocks) && !blocks.some((node) => node.isLeaf);
  return isOneCell ? Slice.maxOpen(linesOf(slice)) : slice;
}
