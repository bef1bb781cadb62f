import { Extension } from '@tiptap/core';
import type { Fragment, Slice } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { ITEMS } from '../../nodes/lists/list-kinds';

/**
 * ProseMirror decides by the letter under the pointer whether dragged blocks land above or below a line. This makes it
 * depend on the pointer's height, for the drop and for the marker that is shown before it.
 */
export const DropByHeight = Extension.create({
  name: 'dropByHeight',
  addProseMirrorPlugins: () => [
    new Plugin({
      view(view) {
        const posAtCoords = view.posAtCoords.bind(view);
        view.posAtCoords = (point) => {
          const found = posAtCoords(point);
          const blocks = view.dragging && blocksOf(view.dragging.slice);
          const pos = found && blocks ? placeFor(view, blocks, found, point.top) : null;
          return pos === null ? found : { pos, inside: -1, affinity: 1 };
        };
        return {};
      },
    }),
  ],
});

/** Returns the whole blocks of a slice, without the list or quote around them, or null if it has parts of blocks. */
function blocksOf({ content, openStart, openEnd }: Slice): Fragment | null {
  let [blocks, depth] = [content, openStart];
  for (; depth > 0 && blocks.childCount === 1; depth--) blocks = blocks.firstChild!.content;
  return depth === 0 && openStart === openEnd && blocks.firstChild?.isBlock ? blocks : null;
}

/** Returns the nearest place between two blocks that accepts the dragged ones. */
function placeFor(
  view: EditorView,
  content: Fragment,
  found: { pos: number; inside: number },
  y: number,
): number | null {
  const { doc } = view.state;
  const $found = doc.resolve(found.pos);
  let start = $found.parent.isTextblock ? $found.before() : found.inside;
  while (start >= 0) {
    const $start = doc.resolve(start);
    const element = view.nodeDOM(start);
    if (!$start.nodeAfter || !(element instanceof Element)) return null;

    const { top, bottom } = element.getBoundingClientRect();
    const isBelow = y > (top + bottom) / 2;
    const index = $start.index() + Number(isBelow);
    const pos = isBelow ? start + $start.nodeAfter.nodeSize : start;
    if ($start.parent.canReplace(index, index, content)) return pos;
    // Below the words of a list item is the list inside it.
    if (isBelow && $start.parent.maybeChild(index)?.canReplace(0, 0, content)) return pos + 1;
    // An item that is dragged out of its list gets a list of its own.
    const canWrap = $start.parent.contentMatchAt(index).findWrapping(content.firstChild!.type);
    if (canWrap && !ITEMS.includes($start.parent.type.name)) return pos;
    start = $start.depth > 0 ? $start.before() : -1;
  }
  return null;
}
