import { isTextSelection, type Editor } from '@tiptap/core';
import type { NodeType } from '@tiptap/pm/model';
import { TextSelection, type Transaction } from '@tiptap/pm/state';
import type { BodyNode } from '@velmora/core/document/body-doc';
import {
  addUploadMark,
  noteInsertedBlock,
  removeUploadMark,
  uploadMarkOf,
  type UploadMark,
} from '../../nodes/upload-marks';
import { writeBehindBlock } from '../caret-after-change';
import { compositionEnd } from './composition-end';

/** The place for blocks that are inserted later. The person may continue to write elsewhere meanwhile. */
export interface BlockPlace {
  /** The id of the invisible mark at this place. */
  id: string;
  /** Inserts a block after those that were inserted here before. Does nothing if the editor was closed. */
  insert(block: BodyNode): Promise<void>;
  release(): void;
}

/**
 * Remembers the end of the selection as a place for blocks. The editor gets the focus now, but not when a block is
 * inserted.
 */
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

/** Inserts blocks at the selection, with the caret after them. */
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
  noteInsertedBlock(tr, placeId, from, after);

  if (mark.isAtCaret || (to > from && selection.from === from)) {
    writeBehindBlock(tr, after, tr.mapping.map(selection.to));
    if (editor.view.hasFocus()) tr.scrollIntoView();
  } else if (isTextSelection(selection) && selection.to === mark.pos) {
    // If the line was split at the caret, the person continues to write in its first half.
    const stay = (pos: number) => tr.doc.resolve(tr.mapping.map(pos, -1));
    tr.setSelection(TextSelection.between(stay(selection.anchor), stay(selection.head)));
  }
  editor.view.dispatch(tr);
}

/**
 * Returns the range between blocks that a new block replaces. If the mark is inside the text of a line, the line is
 * split in two.
 */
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
  // The block is put after the line. If it is not allowed there, for example in a table cell, it is put after the
  // nearest block around the line where it is.
  let outer = depth;
  while (outer > 1 && !fits(outer - 1, $pos.indexAfter(outer - 1))) outer -= 1;
  return at($pos.after(outer));
}
