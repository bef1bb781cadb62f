import { keepHeldKeys } from '@velmora/core/web/keyboard/keep-held-keys';
import { keepLostFocus } from '@velmora/core/web/keyboard/keep-lost-focus';
import { keepUndoInBox } from '@velmora/core/web/keyboard/keep-undo-in-box';
import { putInLineFeeds } from '@velmora/core/web/keyboard/put-in-line-feeds';
import { keepAim } from '@velmora/core/web/press/keep-aim';
import { keepTextStill } from '@velmora/core/web/pointer/keep-text-still';
import { createPointerKind } from '@velmora/core/web/pointer/pointer-kind';

/** Adds the keyboard and mouse support that the whole page shares. It is loaded with the code of the first app. */
export function addPageInputSupport(frame: HTMLElement): () => void {
  const pointerKind = createPointerKind({ document, matchMedia: (query) => matchMedia(query) });
  /** For `hover-tool` of the theme. */
  const showTouch = (touch: boolean) => document.documentElement.toggleAttribute('data-touched', touch);
  showTouch(pointerKind.isTouch());
  const stops = [
    keepLostFocus(frame),
    putInLineFeeds(document),
    keepUndoInBox(document),
    keepHeldKeys(),
    keepAim(window),
    keepTextStill(window),
    pointerKind.onChange(showTouch),
  ];
  return () => stops.forEach((stop) => stop());
}
