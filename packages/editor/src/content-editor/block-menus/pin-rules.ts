import type { Editor } from '@tiptap/core';
import { NodeSelection } from '@tiptap/pm/state';
import { selectedBlocksRange } from '../block-selection';
import { cornerOf, type Point } from './handle-commands';

/**
 * A fixed place for the handle, which then does not follow the pointer. Two pins with the same key are the same
 * place.
 */
export interface Pin {
  key: string;
  point(): Point | null;
}

export type PinRule = (editor: Editor) => Pin | null;

/** With a mouse, the handle only has a fixed place next to selected blocks. */
export function pinToSelectedBlocks(editor: Editor): Pin | null {
  const blocks = selectedBlocksRange(editor.state.selection);
  return blocks && { key: `blocks:${blocks.from}`, point: () => cornerOf(editor, blocks.from) };
}

/** On a touch screen there is no pointer to follow, so the handle is shown next to the caret's block. */
export function pinToCaret(editor: Editor): Pin | null {
  const pinToBlocks = pinToSelectedBlocks(editor);
  if (pinToBlocks) return pinToBlocks;

  const { selection } = editor.state;
  if (selection instanceof NodeSelection) {
    return { key: `node:${selection.from}`, point: () => cornerOf(editor, selection.from) };
  }
  const { $head } = selection;
  return {
    key: $head.depth > 0 ? `caret:${$head.start()}` : `at:${$head.pos}`,
    point() {
      const { left, top, bottom } = editor.view.coordsAtPos($head.pos);
      return { x: left, y: (top + bottom) / 2 };
    },
  };
}
