import { isTextSelection, type Editor } from '@tiptap/core';
import { isNodeRangeSelection, NodeRangeSelection } from '@tiptap/extension-node-range';
import type { NodeType } from '@tiptap/pm/model';
import { TextSelection, type Transaction } from '@tiptap/pm/state';
import type { BodyNode } from '@velmora/core/document/body-doc';
import {
  addUploadMark,
  noteLanding,
  removeUploadMark,
  uploadMarkOf,
  type UploadMark,
} from '../../nodes/upload-marks';
import { compositionEnd } from './composition-end';

/** The place at which a person asked for blocks that arrive later. They may write on elsewhere meanwhile. */
export interface BlockPlace {
  /** The id of the undrawn mark that holds the place. */
  id: string;
  /** Puts a block in, behind those that went in here before. Does nothing once the editor is gone. */
  insert(block: BodyNode): Promise<void>;
  release(): void;
}

/** Holds the place where the selection ends. The editor takes the focus now, and never again when a block arrives. */
export function holdBlockPlace(editor: Editor): BlockPlace {
  const id = `place-${crypto.randomUUID()}`;
  editor.view.focus();
  addUploadMark(editor, id, null);
  return {
    id,
    async insert(block) {
      await compositionEnd(editor);
      insertBlock(editor, block, id);
    },
    release: () => removeUploadMark(editor, id),
  };
}

/** Puts blocks in at the selection, with the caret behind them. */
export function insertBlocksNow(editor: Editor, blocks: readonly BodyNode[]): void {
  const place = holdBlockPlace(editor);
  for (const block of blocks) insertBlock(editor, block, place.id);
  place.release();
}

function insertBlock(editor: Editor, block: BodyNode, placeId: string): void {
  const mark = uploadMarkOf(editor.state, placeId);
  if (!mark || editor.isDestroyed) return;

  const { tr, selection, schema } = editor.state;
  const node = schema.nodeFromJSON(block);
  const { from, to } = roomAt(tr, mark, node.type);
  tr.replaceWith(from, to, node);
  const after = from + node.nodeSize;
  noteLanding(tr, mark.pos, after);

  if (mark.isAtCaret || (to > from && selection.from === from)) {
    // A block that stayed selected would be replaced by the next key.
    if (!tr.doc.resolve(after).nodeAfter?.isTextblock) tr.insert(after, schema.node('paragraph'));
    tr.setSelection(TextSelection.create(tr.doc, after + 1));
    if (editor.view.hasFocus()) tr.scrollIntoView();
  } else if (isTextSelection(selection) && selection.to === mark.pos) {
    // Where the line was cut at the caret, the person writes on in its first half.
    const stay = (pos: number) => tr.doc.resolve(tr.mapping.map(pos, -1));
    tr.setSelection(TextSelection.between(stay(selection.anchor), stay(selection.head)));
  } else if (isNodeRangeSelection(selection) && selection.to === from) {
    // Selected blocks that end here would otherwise grow over the new one.
    tr.setSelection(NodeRangeSelection.create(tr.doc, selection.anchor, selection.head, selection.depth));
  }
  editor.view.dispatch(tr);
}

/** The range between blocks that a new block takes. A line is cut in two when the mark stands among its words. */
function roomAt(tr: Transaction, { pos, picked }: UploadMark, type: NodeType): { from: number; to: number } {
  const $pos = tr.doc.resolve(pos);
  const at = (spot: number) => ({ from: spot, to: spot });
  const fits = (depth: number, index: number, end = index) =>
    $pos.node(depth).canReplaceWith(index, end, type);
  const { depth, parent, parentOffset } = $pos;

  if (!parent.isTextblock) {
    const index = $pos.index();
    if (picked && $pos.nodeBefore?.eq(picked) && fits(depth, index - 1, index)) {
      return { from: pos - picked.nodeSize, to: pos };
    }
    if (fits(depth, index)) return at(pos);
  } else if (!parent.type.spec.code) {
    const index = $pos.index(depth - 1);
    if (parentOffset === 0 && fits(depth - 1, index)) return at($pos.before());
    if (parentOffset > 0 && parentOffset < parent.content.size && fits(depth - 1, index + 1)) {
      tr.split(pos);
      return at(pos + 1);
    }
  }
  // Behind the line, or behind the nearest block around it that may have such a neighbour, such as a table.
  let outer = depth;
  while (outer > 1 && !fits(outer - 1, $pos.indexAfter(outer - 1))) outer -= 1;
  return at($pos.after(outer));
}
