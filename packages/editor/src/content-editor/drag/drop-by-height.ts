import { Extension } from '@tiptap/core';
import type { Slice } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';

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
          const slice = view.dragging?.slice;
          const pos = found && slice && holdsBlocks(slice) ? placeFor(view, slice, found, point.top) : null;
          return pos === null ? found : { pos, inside: -1, affinity: 1 };
        };
        return {};
      },
    }),
  ],
});

const holdsBlocks = ({ content, openStart, openEnd }: Slice) =>
  openStart === 0 && openEnd === 0 && content.firstChild?.isBlock === true;

/** Returns the nearest place between two blocks that accepts the dragged ones. */
function placeFor(
  view: EditorView,
  { content }: Slice,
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
    start = $start.depth > 0 ? $start.before() : -1;
  }
  return null;
}
