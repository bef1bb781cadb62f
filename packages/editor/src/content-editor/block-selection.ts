import { Extension, type Editor, type Range } from '@tiptap/core';
import { isNodeRangeSelection, NodeRangeSelection } from '@tiptap/extension-node-range';
import type { Node, ResolvedPos } from '@tiptap/pm/model';
import { Plugin, type Selection } from '@tiptap/pm/state';
import type { Mappable } from '@tiptap/pm/transform';
import { caretNear } from './block-commands';

type Bookmark = ReturnType<NodeRangeSelection['getBookmark']>;

/**
 * Selected whole blocks, which stay the same ones through every change. The library's own selection guesses its depth
 * anew after each change, and would then also contain their list, or a line that was written beside them.
 */
class BlockSelection extends NodeRangeSelection {
  constructor($anchor: ResolvedPos, $head: ResolvedPos) {
    super($anchor, $head, $anchor.sharedDepth($head.pos));
  }

  /** For Shift with an arrow key. The library's own steps fail at the end of a list item. */
  override extendForwards(): NodeRangeSelection {
    const { $from, $to, to, ranges } = this;
    if (this.isBackwards && ranges.length > 1) return new BlockSelection($to, ranges[1]!.$from);
    return new BlockSelection($from, $from.doc.resolve(Math.min(to + 1, $from.doc.content.size)));
  }

  override extendBackwards(): NodeRangeSelection {
    const { $from, $to, from, ranges } = this;
    if (this.isForwards && ranges.length > 1) return new BlockSelection($from, ranges.at(-2)!.$to);
    return new BlockSelection($to, $from.doc.resolve(Math.max(from - 1, 0)));
  }

  /** If none of the blocks is left, returns a caret in their place. */
  override map(doc: Node, mapping: Mappable): NodeRangeSelection {
    const range = carryRange(doc, mapping, this);
    return range ? selectionOf(doc, range, this.isForwards) : caretIn(doc, mapping.map(this.from, -1));
  }

  override getBookmark(): Bookmark {
    return bookmarkOf(this.anchor, this.head);
  }
}

function bookmarkOf(anchor: number, head: number): Bookmark {
  const inwards = head < anchor ? -1 : 1;
  return {
    anchor,
    head,
    depth: 0,
    map: (mapping) => bookmarkOf(mapping.map(anchor, inwards), mapping.map(head, -inwards)),
    resolve(doc) {
      const range = wholeBlocks(doc, Math.min(anchor, head), Math.max(anchor, head));
      return range ? selectionOf(doc, range, inwards > 0) : caretIn(doc, anchor);
    },
  };
}

const selectionOf = (doc: Node, { from, to }: Range, isForwards: boolean) =>
  isForwards
    ? new BlockSelection(doc.resolve(from), doc.resolve(to))
    : new BlockSelection(doc.resolve(to), doc.resolve(from));

/** The library's types don't know that a selection of blocks can end as a caret. */
const caretIn = (doc: Node, pos: number) => caretNear(doc, pos) as NodeRangeSelection;

/** The drag handle and the keys make selections of the library, which this replaces. */
export const BlockSelections = Extension.create({
  name: 'blockSelections',
  addProseMirrorPlugins: () => [
    new Plugin({
      appendTransaction: (_transactions, _before, { selection, tr }) =>
        isNodeRangeSelection(selection) && !(selection instanceof BlockSelection)
          ? tr.setSelection(new BlockSelection(selection.$anchor, selection.$head))
          : null,
    }),
  ],
});

/**
 * Returns where the blocks of a selection are after a change. A block that somebody has put between them ends the range,
 * because it was not selected.
 */
function carryRange(doc: Node, mapping: Mappable, { ranges }: Selection): Range | null {
  const blocks = ranges
    .map(({ $from, $to }) => ({ from: mapping.map($from.pos, 1), to: mapping.map($to.pos, -1) }))
    .filter(({ from, to }) => wholeBlocks(doc, from, to));
  const next = blocks.findIndex(({ from }, at) => at > 0 && wholeBlocks(doc, blocks[at - 1]!.to, from));
  const last = blocks.at(next < 0 ? -1 : next - 1);
  return last ? wholeBlocks(doc, blocks[0]!.from, last.to) : null;
}

/** Returns the range of the whole blocks between two positions, which a change may have put at different depths. */
function wholeBlocks(doc: Node, from: number, to: number): Range | null {
  if (from >= to) return null;
  let [$from, $to] = [doc.resolve(from), doc.resolve(to)];
  const depth = $from.sharedDepth(to);
  while ($from.depth > depth) $from = doc.resolve($from.parentOffset > 0 ? $from.after() : $from.before());
  while ($to.depth > depth)
    $to = doc.resolve($to.parentOffset < $to.parent.content.size ? $to.before() : $to.after());
  const isEmpty = $from.pos >= $to.pos || $from.parent.inlineContent;
  return isEmpty ? null : { from: $from.pos, to: $to.pos };
}

/** Returns a selection of the whole blocks between two positions. Throws if there are none. */
export function blocksBetween(doc: Node, anchor: number, head: number): NodeRangeSelection {
  const { $anchor, $head } = NodeRangeSelection.create(doc, anchor, head);
  return new BlockSelection($anchor, $head);
}

/** Returns the range of a selection of whole blocks, or null for any other selection. */
export function selectedBlocksRange(selection: Selection): Range | null {
  return isNodeRangeSelection(selection) ? { from: selection.from, to: selection.to } : null;
}

export function hasSelectedBlocks(editor: Editor): boolean {
  return selectedBlocksRange(editor.state.selection) !== null;
}
