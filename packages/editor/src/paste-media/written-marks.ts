/**
 * Finds and removes an aside tag that was typed as text at the start or end of a block. `hasMark`
 * only looks, and `cutMark` changes the block. Both match the pattern against the joined text of
 * the block, so the pattern must be anchored at the same end that is passed.
 */
export const OPEN_TEXT = /^\s*<\s*aside\s*>\s*/i;
/**
 * The lookbehind lets a match begin only at the start of a run of spaces, so a long run is not
 * tried again from each space.
 */
export const CLOSE_TEXT = /(?<!\s)\s*<\/\s*aside\s*>\s*$/i;

const SHOWS_WITHOUT_TEXT = 'audio,canvas,embed,hr,iframe,img,input,object,picture,svg,video';

type End = 'start' | 'end';

/** Whether a literal tag is the very first or last text that a block shows. */
export function hasMark(block: Element, pattern: RegExp, end: End): boolean {
  if (!pattern.test(block.textContent)) return false;
  const edge = textNodes(block)
    .filter((piece) => piece.data.trim() !== '')
    .at(end === 'start' ? 0 : -1);
  if (!edge) return false;
  const beyond = end === 'start' ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
  // An element around the text also counts as preceding it, so `contains` must rule it out.
  return ![...block.querySelectorAll(SHOWS_WITHOUT_TEXT)].some(
    (element) => !element.contains(edge) && edge.compareDocumentPosition(element) & beyond,
  );
}

/**
 * Removes a literal tag from a block, together with the line break beside it. The tag may extend over several inline
 * elements.
 */
export function cutMark(block: Element, pattern: RegExp, end: End): void {
  let left = pattern.exec(block.textContent)?.[0].length ?? 0;
  if (left === 0) return;

  // For "<as" and "ide> Hi", `left` is 8: the first piece loses 3 characters, the second 5, and
  // "Hi" remains.
  for (const piece of end === 'start' ? textNodes(block) : textNodes(block).reverse()) {
    if (left === 0) break;
    const count = Math.min(left, piece.length);
    piece.deleteData(end === 'start' ? 0 : piece.length - count, count);
    left -= count;
    if (piece.length === 0) removeWithEmptied(piece, block);
  }
  for (let leaf = edgeLeaf(block, end); leaf && isLineEnd(leaf); leaf = edgeLeaf(block, end)) {
    removeWithEmptied(leaf, block);
  }
}

function textNodes(block: Node): Text[] {
  return [...block.childNodes].flatMap((child) => (child instanceof Text ? [child] : textNodes(child)));
}

function edgeLeaf(block: Node, end: End): ChildNode | null {
  const child = end === 'start' ? block.firstChild : block.lastChild;
  return child && (edgeLeaf(child, end) ?? child);
}

function isLineEnd(leaf: Node): boolean {
  return leaf.nodeName === 'BR' || (leaf instanceof Text && leaf.data.trim() === '');
}

/**
 * Climbs through parents that became empty, but never removes the block itself.
 */
function removeWithEmptied(node: ChildNode, block: Element): void {
  const parent = node.parentElement;
  node.remove();
  if (parent && parent !== block && !parent.hasChildNodes()) removeWithEmptied(parent, block);
}
