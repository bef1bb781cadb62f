import {
  autoUpdate,
  computePosition,
  flip,
  offset,
  shift,
  type Placement,
  type Strategy,
} from '@floating-ui/dom';
import { toVisibleText } from '../../text/visible-text';
import { titleBarHeight } from '../title-bar-height';

export interface TipPlacing {
  placement: Placement;
  strategy: Strategy;
  /** Called each time after the tooltip was positioned. */
  onPlaced(): void;
  /** Called when the element was removed or hidden. */
  onLost(): void;
}

/** The space between the tooltip and its element. */
const GAP = 6;
/** The space between the tooltip and the edge of the window or its title bar. */
const MARGIN = 5;

/** Keeps the tooltip beside its element and within the window, until the returned function is called. */
export function placeTip(element: Element, box: HTMLElement, placing: TipPlacing): () => void {
  const { placement, strategy, onPlaced, onLost } = placing;
  // On the title bar, the tooltip would hide the buttons that close the window.
  const padding = { top: titleBarHeight() + MARGIN, right: MARGIN, bottom: MARGIN, left: MARGIN };
  const middleware = [offset(GAP), flip({ padding, crossAxis: false }), shift({ padding: MARGIN })];
  let isStopped = false;
  // A plain text may come from outside, so visible marks replace its invisible characters.
  if (box.childElementCount === 0) box.textContent = toVisibleText(box.textContent);

  const stopFollowing = autoUpdate(element, box, () => {
    void computePosition(element, box, { placement, strategy, middleware }).then(({ x, y }) => {
      if (isStopped) return;
      // An element that was removed or hidden has no position. The tooltip would move to the corner of the window.
      if (element.getClientRects().length === 0) return onLost();
      // Whole pixels avoid blurred text.
      box.style.translate = `${Math.round(x)}px ${Math.round(y)}px`;
      onPlaced();
    });
  });
  return () => {
    isStopped = true;
    stopFollowing();
  };
}
