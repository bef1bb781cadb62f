import type { Editor, Range } from '@tiptap/core';
import { isNodeRangeSelection } from '@tiptap/extension-node-range';
import type { Selection } from '@tiptap/pm/state';

/** Returns the range of a selection of whole blocks, or null for any other selection. */
export function selectedBlocksRange(selection: Selection): Range | null {
  return isNodeRangeSelection(selection) ? { from: selection.from, to: selection.to } : null;
}

export function hasSelectedBlocks(editor: Editor): boolean {
  return selectedBlocksRange(editor.state.selection) !== null;
}
