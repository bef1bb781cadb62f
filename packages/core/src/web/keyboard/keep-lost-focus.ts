import { systemTimers } from '../../time/timers';
import { asDrawnNow } from './as-drawn-now';
import { focusIsHeld } from './focus-is-held';
import { holdFocus } from './hold-focus';
import { hearPresses, wasKeyPressedLast } from './key-pressed-last';

/** Most requests take less, and a ring that comes and goes would be a nuisance. */
const OFF_FOR_GOOD_MS = 1000;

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
 * puts it on the same button if that was drawn anew, else on the row after the lost one, or else on what was around it. A
 * screen that knows a better place takes precedence: it has two frames before this acts, and `focusIsHeld` is still false
 * afterwards.
 *
 * A dialog or menu that closes without giving the focus back gives it to what had it before.
 *
 * A button that is disabled while its request is out gets the focus back. If it stays so, as Commit does with nothing left to
 * commit, the focus goes to what is around it.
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
    const element = asDrawnNow(left.element) ?? left.element;
    const isDrawnAnew = element !== left.element;
    const wasInDialog = lost !== left.element;
    if (wasInDialog && (isDialogOpen() || (lost instanceof Element && isShown(lost)))) return;
    if (!isShown(element)) holdAround();
    else if (element.matches(':disabled')) {
      changes.observe(root, { subtree: true, childList: true, attributeFilter: ['disabled'] });
      stopWaiting = systemTimers.after(OFF_FOR_GOOD_MS, holdAround);
    } else if (left.wasOff || wasInDialog || isDrawnAnew) {
      // Who waits for a button may have scrolled on. Otherwise the focus is where the person is at work.
      element.focus({ preventScroll: left.wasOff });
    }
  }

  /** It keeps the focus to itself, also while its fields are locked during a save. */
  const isDialogOpen = () =>
    [...page.querySelectorAll('[role=dialog], [role=alertdialog]')].some(
      (dialog) => !root.contains(dialog) && isShown(dialog),
    );

  function holdAround() {
    // The person may have taken the mouse while the button was off.
    if (page.activeElement !== page.body || !wasKeyPressedLast(page)) return;
    const place = left && placeOf(left);
    if (place) holdFocus(place);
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
  const at = around.findIndex(({ element }) => isShown(element) && !element.matches(':disabled'));
  const next = around[at - 1]?.next;
  const place = next && isShown(next) && next.matches(ROW) ? next : around[at]?.element;
  return place instanceof HTMLElement ? place : null;
}
