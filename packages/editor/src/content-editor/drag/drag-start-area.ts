import { scrollsItsContent } from '../scroll-panes';

export interface Point {
  x: number;
  y: number;
}

export interface TextColumn {
  left: number;
  right: number;
}

/** A drag that selects blocks can start this many levels above the editor's root, at most. */
const HOST_LEVELS = 6;
const DEFAULT_GUTTER = 48;
const LEAST_MARGIN = 4;

/**
 * Whether a click is in the margin next to the text of a body. For a click far from the editor, nothing is measured.
 */
export function pressIsInMargin(
  point: Point,
  target: Element,
  editable: HTMLElement,
  root: HTMLElement,
): boolean {
  if (!outermostStartArea(root).contains(target)) return false;
  // Another editor may be in the same area.
  if ((target.closest('.editor-root') ?? root) !== root) return false;
  const editorBox = editable.getBoundingClientRect();
  if (editorBox.width === 0) return false;

  const room = startArea(editorBox, root);
  return (
    room.contains(target) &&
    pressIsBesideWords(point, room.getBoundingClientRect(), textColumnOf(editable, editorBox))
  );
}

function outermostStartArea(root: HTMLElement): HTMLElement {
  return parentsOf(root).at(-1) ?? root;
}

/**
 * Returns the nearest parent that is wider than the editor, such as the areas next to a page's column. Never returns
 * the element that scrolls. Returns `root` if there is no such parent.
 */
function startArea(editorBox: DOMRect, root: HTMLElement): HTMLElement {
  for (const parent of parentsOf(root)) {
    if (scrollsItsContent(parent)) break;
    const { left, right, width } = parent.getBoundingClientRect();
    // An element with "display: contents" has no box of its own.
    if (width === 0) continue;
    if (editorBox.left - left >= LEAST_MARGIN || right - editorBox.right >= LEAST_MARGIN) return parent;
  }
  return root;
}

export function textColumnOf(editable: HTMLElement, box = editable.getBoundingClientRect()): TextColumn {
  const { paddingLeft, paddingRight } = getComputedStyle(editable);
  const gutter = parseFloat(paddingLeft);
  return {
    left: box.left + (Number.isNaN(gutter) ? DEFAULT_GUTTER : gutter),
    right: box.right - (parseFloat(paddingRight) || 0),
  };
}

function pressIsBesideWords({ x, y }: Point, room: DOMRect, column: TextColumn): boolean {
  const isInRoom = x >= room.left && x <= room.right && y >= room.top && y <= room.bottom;
  return isInRoom && (x < column.left || x > column.right);
}

function parentsOf(root: HTMLElement): HTMLElement[] {
  const parents: HTMLElement[] = [];
  for (let box = root.parentElement; box && parents.length < HOST_LEVELS; box = box.parentElement)
    parents.push(box);
  return parents;
}
