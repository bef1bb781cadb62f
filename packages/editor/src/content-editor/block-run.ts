import type { Editor, Range } from '@tiptap/core';
import { isNodeRangeSelection } from '@tiptap/extension-node-range';
import type { Selection } from '@tiptap/pm/state';

/** Returns the range of a selection of whole blocks, or null for any other selection. */
export function runRange(selection: Selection): Range | null {
  return isNodeRangeSelection(selection) ? { from: selection.from, to: selection.to } : null;
}

export function isRunPicked(editor: Editor): boolean {
  return runRange(editor.state.selection) !== null;
}
