import { systemTimers } from '../../time/timers';
import { focusIsHeld } from './focus-is-held';
import { holdFocus } from './hold-focus';
import { hearPresses, wasKeyPressedLast } from './key-pressed-last';

/** Most requests take less, and a ring that comes and goes would be a nuisance. */
const OFF_FOR_GOOD_MS = 1000;

/** What had the focus, and everything around it from the inside out. */
interface Left {
  element: HTMLElement;
  /** It lost the focus because it was disabled. */
  wasOff: boolean;
  around: readonly Element[];
}

/**
 * The browser also drops the focus to the page's body when the focused control stays on the page, but is disabled, hidden
 * or in a panel that fades out, and when a dialog closes without giving the focus back. Keys then reach nobody, and a screen
 * reader has lost its place. (`passOnRemovedFocus` is for a control that leaves the page.) For a person at the keyboard:
 *
 * - a button that is disabled while its request is out gets the focus back;
 * - if it stays disabled, as Commit does with nothing left to commit, or is hidden, the focus goes to what is around it;
 * - after a dialog it goes to what had it before.
 *
 * A screen that knows a better place takes precedence: it has two frames, and `focusIsHeld` is still false afterwards.
 */
export function keepLostFocus(root: HTMLElement): () => void {
  const page = root.ownerDocument;
  let lost: EventTarget | null = null;
  /** The last one inside the root. Dialogs and menus stand outside. */
  let left: Left | null = null;
  let frame = 0;
  hearPresses(page);

  const lookSoon = () => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(look);
    });
  };
  // Both only run while a disabled button may still come back or go.
  const changes = new MutationObserver(lookSoon);
  let stopWaiting = () => {};

  function look() {
    changes.disconnect();
    stopWaiting();
    if (!left || focusIsHeld(page) || !wasKeyPressedLast(page)) return;
    const { element, wasOff } = left;
    const wasInDialog = lost !== element;
    if (wasInDialog && lost instanceof Element && isShown(lost)) return;
    if (!isShown(element)) holdAround();
    else if (element.matches(':disabled')) {
      changes.observe(root, { subtree: true, childList: true, attributeFilter: ['disabled'] });
      stopWaiting = systemTimers.after(OFF_FOR_GOOD_MS, holdAround);
    } else if (wasOff || wasInDialog) element.focus({ preventScroll: true });
  }

  function holdAround() {
    const place = left?.around.find((element) => isShown(element) && !element.matches(':disabled'));
    if (place instanceof HTMLElement && page.activeElement === page.body) holdFocus(place);
  }

  const hearLeft = ({ target }: FocusEvent) => {
    lost = target;
    if (target instanceof HTMLElement && root.contains(target)) {
      left = { element: target, wasOff: target.matches(':disabled'), around: pathOf(target, root) };
    }
    if (page.activeElement === page.body) lookSoon();
  };
  page.addEventListener('focusout', hearLeft, true);
  return () => {
    page.removeEventListener('focusout', hearLeft, true);
    changes.disconnect();
    stopWaiting();
    cancelAnimationFrame(frame);
  };
}

/** A panel is inert while it fades out. */
const isShown = (element: Element) =>
  element.isConnected && element.checkVisibility() && !element.closest('[inert]');

function pathOf(start: Element, root: Element): Element[] {
  const path = [];
  for (let element: Element | null = start; element && element !== root; element = element.parentElement) {
    path.push(element);
  }
  return [...path, root];
}
