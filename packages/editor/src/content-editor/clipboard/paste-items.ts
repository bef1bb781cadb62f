import type { Node, NodeType, Slice } from '@tiptap/pm/model';
import { TextSelection } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { separateItems } from '../../nodes/lists/list-changes';
import { ITEMS, LISTS } from '../../nodes/lists/list-kinds';

/**
 * Pastes whole items as neighbours of the item in which the caret is, or in place of an empty one. ProseMirror would put
 * them into this item, one level deeper, or behind an empty line. Returns false if ProseMirror can handle the paste by
 * itself.
 */
export function pasteItems(view: EditorView, slice: Slice): boolean {
  const { selection, tr } = view.state;
  const { $from, empty } = selection;
  const pasted = wholeItemsOf(slice);
  const item = $from.depth > 1 ? $from.node(-1) : null;
  if (!pasted || !empty || !item || !ITEMS.includes(item.type.name)) return false;
  const isEmptyLine = $from.parent.childCount === 0;
  if (isEmptyLine && item.childCount > 1) return false;

  const isAtStart = $from.parentOffset === 0 && $from.index(-1) === 0;
  const isAtEnd = $from.parentOffset === $from.parent.content.size;
  // Only the first line of an item can be split into two items.
  if (!isAtStart && !isAtEnd && $from.index(-1) > 0) return false;
  if (!isAtStart && !isAtEnd) tr.split($from.pos, 2);
  const at = isAtStart ? $from.before(-1) : isAtEnd ? $from.after(-1) : $from.pos + 2;
  // An item begins with a line of text, so a list that was copied without the line above it gets an empty one.
  const itemsOf = (wanted: NodeType) =>
    pasted.map(({ type, attrs, content }) => wanted.createAndFill(type === wanted ? attrs : null, content)!);
  const items = itemsOf(item.type);
  tr.replaceWith(at, isEmptyLine ? $from.after(-1) : at, items);
  let end = items.reduce((sum, { nodeSize }) => sum + nodeSize, at);
  // To-do items stay what they are among bullets, or their ticks would be lost.
  if (pasted[0]?.type.name === 'taskItem' && item.type !== pasted[0].type) {
    const list = separateItems(tr, at, end);
    const toDos = view.state.schema.nodes.taskList!.create(null, itemsOf(pasted[0].type));
    tr.replaceWith(list, list + (end - at) + 2, toDos);
    end = list + toDos.nodeSize;
  }
  view.dispatch(
    tr
      .setSelection(TextSelection.near(tr.doc.resolve(end), -1))
      .setMeta('paste', true)
      .scrollIntoView(),
  );
  return true;
}

/** Returns null if the slice contains anything else, or only a part of an item's text. */
function wholeItemsOf({ content, openStart }: Slice): readonly Node[] | null {
  if (content.childCount !== 1) return null;
  let [list, open] = [content.firstChild!, openStart];
  // Nested items are copied together with the lists around them.
  for (; open > 2; open -= 2) {
    const inner = list.firstChild?.firstChild;
    if (!inner || !LISTS.includes(inner.type.name)) return null;
    list = inner;
  }
  return LISTS.includes(list.type.name) ? list.children : null;
}
