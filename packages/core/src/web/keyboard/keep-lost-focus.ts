import { holdFocus } from './hold-focus';
import { hearPresses, wasKeyPressedLast } from './key-pressed-last';

/** What had the focus, and everything around it from the inside out, with the element after each. */
interface Left {
  element: HTMLElement;
  /** It lost the focus because it was disabled. */
  wasOff: boolean;
  around: readonly { element: Element; next: Element | null }[];
}

/**
 * A press may take away the very button that was pressed, as 同意 on a question does. The browser then leaves the focus on
 * the page's body, where keys reach nobody and a screen reader has lost its place. For a person at the keyboard, this
 * puts it on the row after the lost one, or else on what was around it. A screen that knows a better place takes
 * precedence: it has two frames before this acts, and `focusIsHeld` is still false afterwards.
 *
 * A button that was only disabled for a while gets the focus back.
 */
export function keepLostFocus(root: HTMLElement): () => void {
  const page = root.ownerDocument;
  let left: Left | null = null;
  let frame = 0;
  hearPresses(page);

  const lookSoon = () => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(look);
    });
  };
  // Only observes while a disabled button may still come back or go.
  const changes = new MutationObserver(lookSoon);

  function look() {
    changes.disconnect();
    if (!left || page.activeElement !== page.body || !wasKeyPressedLast(page)) return;
    const { element, wasOff } = left;
    if (!isShown(element)) {
      const place = placeOf(left);
      if (place) holdFocus(place);
    } else if (element.matches(':disabled')) {
      changes.observe(root, { subtree: true, childList: true, attributeFilter: ['disabled'] });
    } else if (wasOff) element.focus({ preventScroll: true });
  }

  const hearLeft = ({ target }: FocusEvent) => {
    // Dialogs and menus stand outside the root. When one closes, what was left for it is where the person came from.
    if (target instanceof HTMLElement && root.contains(target)) {
      left = { element: target, wasOff: target.matches(':disabled'), around: pathOf(target, root) };
    }
    if (page.activeElement === page.body) lookSoon();
  };
  page.addEventListener('focusout', hearLeft, true);
  return () => {
    page.removeEventListener('focusout', hearLeft, true);
    changes.disconnect();
    cancelAnimationFrame(frame);
  };
}

/** A panel is inert while it fades out. */
const isShown = (element: Element) =>
  element.isConnected && element.checkVisibility() && !element.closest('[inert]');

function pathOf(start: Element, root: Element): Left['around'] {
  const path = [];
  for (let element: Element | null = start; element && element !== root; element = element.parentElement) {
    path.push({ element, next: element.nextElementSibling });
  }
  return [...path, { element: root, next: null }];
}

/** Never a button: a second Enter would press it. */
const ROW = 'li, tr, article';

function placeOf({ around }: Left): HTMLElement | null {
  const at = around.findIndex(({ element }) => isShown(element));
  const next = around[at - 1]?.next;
  const place = next && isShown(next) && next.matches(ROW) ? next : around[at]?.element;
  return place instanceof HTMLElement ? place : null;
}
