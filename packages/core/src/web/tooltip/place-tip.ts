import {
  autoUpdate,
  computePosition,
  flip,
  offset,
  shift,
  type Placement,
  type Strategy,
} from '@floating-ui/dom';
import { inPlainSight } from '../../text/plain-sight';

export interface TipPlacing {
  placement: Placement;
  strategy: Strategy;
  /** Called each time the box has been put in its place. */
  onPlaced(): void;
  /** Called when the element has left the page or was hidden. */
  onLost(): void;
}

/** Between the box and its element. */
const GAP = 6;
/** Between the box and the window's edge. */
const MARGIN = 5;

/** Keeps a tooltip's box beside its element and inside the window, until the returned function is called. */
export function placeTip(element: Element, box: HTMLElement, placing: TipPlacing): () => void {
  const { placement, strategy, onPlaced, onLost } = placing;
  const middleware = [offset(GAP), flip({ padding: MARGIN, crossAxis: false }), shift({ padding: MARGIN })];
  let isStopped = false;
  // Words alone may come from outside. The box is still hidden.
  if (box.childElementCount === 0) box.textContent = inPlainSight(box.textContent);

  const stopFollowing = autoUpdate(element, box, () => {
    void computePosition(element, box, { placement, strategy, middleware }).then(({ x, y }) => {
      if (isStopped) return;
      // An element that left the page or was hidden has no place: the box would go to the window's corner.
      if (element.getClientRects().length === 0) return onLost();
      // Whole pixels keep the words sharp.
      box.style.translate = `${Math.round(x)}px ${Math.round(y)}px`;
      onPlaced();
    });
  });
  return () => {
    isStopped = true;
    stopFollowing();
  };
}
