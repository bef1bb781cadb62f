import { FILE_ANCHOR, BLOCK_ANCHOR, SAVING_ANCHOR } from '../nodes/block-anchors';
import { anchorAround } from './link-hover';

export const MIDDLE_BUTTON = 1;

export type EditorPress = { kind: 'open'; address: string } | { kind: 'save'; address: string; name: string };

/** Returns what a click in a body opens or downloads, or null if the editor itself handles the click. */
export function editorPressOf(
  { target, button }: Pick<MouseEvent, 'target' | 'button'>,
  root: Element,
  editable: boolean,
): EditorPress | null {
  const anchor = anchorAround(target, root);
  const address = anchor?.getAttribute('href') ?? null;
  if (!anchor || address === null) return null;

  if (anchor.matches(`${FILE_ANCHOR},${SAVING_ANCHOR}`)) {
    return { kind: 'save', address, name: anchor.download || anchor.textContent };
  }
  // While the person is writing, a click on the text of a link must be able to put the caret there.
  const movesCaret = editable && button !== MIDDLE_BUTTON && !anchor.matches(BLOCK_ANCHOR);
  return movesCaret ? null : { kind: 'open', address };
}
