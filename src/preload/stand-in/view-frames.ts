/*
 * Keeps one iframe per view id: `layView` creates it on first use and afterwards moves, shows or
 * hides it, and `removeView` drops it, so a later `layView` loads the page anew. `focusView(null)`
 * gives the focus back to the element of this page that last lost it.
 */
import { type Desk, viewFrameName } from '../../shared/stand-in/desk';
import { DESK_ELEMENT, type DeskLayer, element } from './desk-layer';

/** Shows other pages in frames over this one. */
export function createViewFrames(layer: DeskLayer): Pick<Desk, 'layView' | 'removeView' | 'focusView'> {
  const frames = new Map<number, HTMLIFrameElement>();
  let leftFocus: Element | null = null;

  function focusPage(): void {
    for (const frame of frames.values()) frame.blur();
    window.focus();
    if (leftFocus instanceof HTMLElement) leftFocus.focus();
  }

  addEventListener('focusout', ({ target }) => {
    // Focus that leaves the desk's own element is ignored, or it would replace the page element to
    // return to.
    if ((target as Element).localName !== DESK_ELEMENT) leftFocus = target as Element;
  });

  return {
    focusView(id) {
      if (id === null) focusPage();
      else frames.get(id)?.focus();
    },
    layView({ id, bridgeScript, address, bounds }) {
      let frame = frames.get(id);
      if (!frame) {
        frame = element('iframe');
        frame.name = viewFrameName(id, bridgeScript);
        frame.src = address;
        frames.set(id, frame);
      }
      // Moved off the screen instead of using `display: none`, because the page would then have no layout.
      const { x, y, width, height } = bounds ?? { x: -9999, y: 0, width: 400, height: 80 };
      Object.assign(frame.style, {
        left: `${x}px`,
        top: `${y}px`,
        width: `${width}px`,
        height: `${height}px`,
        visibility: bounds ? 'visible' : 'hidden',
      });
      // Set before the frame is added, because start-in-page.ts reads `inert` to keep a hidden
      // view from taking the focus.
      frame.inert = bounds === null;
      if (!frame.isConnected) layer.add(frame);
    },
    removeView(id) {
      frames.get(id)?.remove();
      frames.delete(id);
    },
  };
}
