import type { Editor } from '@tiptap/core';
import { cdp } from 'vitest/browser';
import { positionOf } from './body-outline';

/** Returns a point in the line of this text: in the margin, or on the last letter. */
export function rowOf(editor: Editor, words: string, where: 'margin' | 'end' = 'margin') {
  const { left, top, bottom } = editor.view.coordsAtPos(positionOf(editor, words) + words.length);
  return {
    x: where === 'margin' ? editor.view.dom.getBoundingClientRect().left - 8 : left,
    y: (top + bottom) / 2,
  };
}

/** Uses the real mouse. The page is in a frame, which may be scaled. */
export async function mouse(
  type: 'mousePressed' | 'mouseMoved' | 'mouseReleased',
  { x, y }: { x: number; y: number },
  modifiers = 0,
) {
  const frame = window.frameElement!.getBoundingClientRect();
  const scale = frame.width / innerWidth;
  const buttons = type === 'mouseReleased' ? 0 : 1;
  await cdp().send('Input.dispatchMouseEvent', {
    type,
    x: frame.left + x * scale,
    y: frame.top + y * scale,
    button: 'left',
    buttons,
    clickCount: 1,
    modifiers,
  });
}

/** Drags beside the text from one line to another. Returns the function that releases the mouse. */
export async function dragBox(editor: Editor, from: string, to: string, modifiers = 0) {
  const end = { ...rowOf(editor, to), x: 200 };
  await mouse('mousePressed', rowOf(editor, from), modifiers);
  await mouse('mouseMoved', end);
  return () => mouse('mouseReleased', end);
}
