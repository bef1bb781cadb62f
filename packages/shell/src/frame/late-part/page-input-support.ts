import { limitHeldKeys } from '@velmora/core/web/keyboard/limit-held-keys';
import { restoreLostFocus } from '@velmora/core/web/keyboard/restore-lost-focus';
import { keepUndoInBox } from '@velmora/core/web/keyboard/keep-undo-in-box';
import { normalizeLineBreaks } from '@velmora/core/web/keyboard/normalize-line-breaks';
import { ignoreMisaimedPresses } from '@velmora/core/web/press/ignore-misaimed-presses';
import { preventTextDrags } from '@velmora/core/web/pointer/prevent-text-drags';
import { createPointerKind } from '@velmora/core/web/pointer/pointer-kind';

/** Adds the keyboard and mouse support that the whole page shares. It is loaded with the code of the first app. */
export function addPageInputSupport(frame: HTMLElement): () => void {
  const pointerKind = createPointerKind({ document, matchMedia: (query) => matchMedia(query) });
  /** Tells the style sheet whether the last press was a touch. `hover-tool` in `theme.css` needs it. */
  const showTouch = (touch: boolean) => document.documentElement.toggleAttribute('data-touched', touch);
  showTouch(pointerKind.isTouch());
  const stops = [
    restoreLostFocus(frame),
    normalizeLineBreaks(document),
    keepUndoInBox(document),
    limitHeldKeys(),
    ignoreMisaimedPresses(window),
    preventTextDrags(window),
    pointerKind.onChange(showTouch),
  ];
  return () => stops.forEach((stop) => stop());
}
