import type { Editor } from '@tiptap/core';
import type { ResolvedPos } from '@tiptap/pm/model';
import { Selection } from '@tiptap/pm/state';
import { edgesOf, pageScroller, scrollableAncestor } from './scroll-panes';

/** At this distance from the bottom edge is the last line that is completely visible. */
const LAST_LINE_PX = 40;

/**
 * Puts the caret into the text without scrolling: where the person has pressed before, or else at the end of what they
 * see. `coveredTop` is the height of a toolbar over the top of the text.
 */
export function writeInView({ view, state }: Editor, coveredTop: number): void {
  const { top, bottom } = edgesOf(scrollableAncestor(view.dom) ?? pageScroller());
  const isInView = ({ head }: Selection) => {
    const line = view.coordsAtPos(head);
    return line.top >= top + coveredTop && line.bottom <= bottom;
  };
  const lastLineInView = () => {
    const { left } = view.dom.getBoundingClientRect();
    const at = view.posAtCoords({ left: left + view.dom.clientWidth / 2, top: bottom - LAST_LINE_PX });
    const $at = state.doc.resolve(at?.pos ?? 0);
    if (!$at.parent.inlineContent) return textBefore($at);
    const ends = [$at.end(), $at.before()].map((pos) => textBefore(state.doc.resolve(pos)));
    // A paragraph or a block of code may be taller than the window.
    return ends.find(isInView) ?? Selection.near($at);
  };
  const hasPressed = !state.selection.eq(Selection.atStart(state.doc));
  const places = [...(hasPressed ? [state.selection] : []), Selection.atEnd(state.doc)];
  view.dispatch(state.tr.setSelection(places.find(isInView) ?? lastLineInView()));
  view.focus();
}

/** `Selection.near` would also select a picture, which the next letter would replace. */
const textBefore = ($pos: ResolvedPos): Selection =>
  Selection.findFrom($pos, -1, true) ?? Selection.findFrom($pos, 1, true) ?? Selection.near($pos);
