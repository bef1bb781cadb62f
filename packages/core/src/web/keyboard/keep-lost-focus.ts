import { systemTimers } from '../../time/timers';
import { asDrawnNow } from './as-drawn-now';
import { focusIsHeld } from './focus-is-held';
import { holdFocus } from './hold-focus';
import { hearPresses, wasKeyPressedLast } from './key-pressed-last';

/** How often a disabled button is looked at until it is on again. */
const LOOK_EVERY_MS = 100;

/** Most requests take less, and a ring that comes and goes would be a nuisance. */
const OFF_FOR_GOOD_MS = 1000;

const DIALOG = '[role=dialog], [role=alertdialog]';

/** What had the focus, and everything around it from the inside out, with the element after each. */
interface Left {
  element: HTMLElement;
  around: readonly { element: Element; next: Element | null }[];
}

/**
 * A press may take away the very button that was pressed, as 同意 on a question does. The browser then leaves the focus on
 * the page's body, where keys reach nobody and a screen reader has lost its place. For a person at the keyboard, this
 * puts it on the same button if that was drawn anew, else on the row after the lost one, or else on what was around it. A
 * screen that knows a better place takes precedence: it has two frames before this acts, and `focusIsHeld` is still false
 * afterwards.
 *
 * A dialog or menu that closes without giving the focus back gives it to what had it before. While it is open, it holds the
 * focus itself.
 *
 * A button that is disabled while its request is out gets the focus back. If it stays so, as Commit does with nothing left to
 * commit, the focus goes to what is around it.
 */
export function keepLostFocus(root: HTMLElement): () => void {
  const page = root.ownerDocument;
  let lost: { element: HTMLElement; dialog: HTMLElement | null; wasOff: boolean } | null = null;
  /** The last one inside the root. Dialogs and menus stand outside. */
  let left: Left | null = null;
  let stopWaiting = () => {};
  hearPresses(page);

  const lookSoon = () => {
    stopWaiting();
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => look(0));
    });
    stopWaiting = () => cancelAnimationFrame(frame);
  };

  function look(waitedMs: number) {
    if (!lost || !left || focusIsHeld(page)) return;
    if (isShown(lost.element) && !lost.wasOff && !isOff(lost.element)) {
      // Nothing took the focus away: the person left it, and a dialog that closes later must not bring it back.
      left = null;
      return;
    }
    if (!wasKeyPressedLast(page)) {
      // Who clicked elsewhere stays there, also when they come back from another window.
      lost = null;
      return;
    }
    if (lost.element !== left.element && isDialogOpen()) {
      if (lost.dialog && isShown(lost.dialog)) lookInDialog(lost.element, lost.dialog);
      return;
    }

    const element = asDrawnNow(left.element) ?? left.element;
    if (!isShown(element)) holdAround(left);
    else if (isOff(element)) {
      if (waitedMs === OFF_FOR_GOOD_MS) holdAround(left);
      stopWaiting = systemTimers.after(LOOK_EVERY_MS, () => look(waitedMs + LOOK_EVERY_MS));
    } else {
      // Who waits for a button may have scrolled on. Otherwise the focus is where the person is at work.
      element.focus({ preventScroll: element === lost.element });
      // A place that only held the focus for a while can no longer take it.
      if (!focusIsHeld(page)) holdAround(left);
    }
  }

  /** While a dialog saves, its button is off and its boxes are locked. The next Tab would go to the page behind. */
  function lookInDialog(element: HTMLElement, dialog: HTMLElement) {
    if (isShown(element) && !isOff(element)) return element.focus({ preventScroll: true });
    if (page.activeElement !== dialog) holdFocus(dialog);
    // After a refusal, the next Enter tries again.
    if (element.isConnected && isOff(element)) stopWaiting = systemTimers.after(LOOK_EVERY_MS, () => look(0));
  }

  const isDialogOpen = () =>
    [...page.querySelectorAll(DIALOG)].some((dialog) => !root.contains(dialog) && isShown(dialog));

  const hearLeft = ({ target, isTrusted }: FocusEvent) => {
    // The toasts tell Radix with an event of their own that a pause is over. No focus has moved then.
    if (!isTrusted || !(target instanceof HTMLElement)) return;
    lost = { element: target, dialog: target.closest<HTMLElement>(DIALOG), wasOff: isOff(target) };
    if (root.contains(target)) left = { element: target, around: pathOf(target, root) };
    lookSoon();
  };
  page.addEventListener('focusout', hearLeft, true);
  // What goes while another window is in use takes the focus without a `focusout`.
  page.defaultView?.addEventListener('focus', lookSoon);
  return () => {
    page.removeEventListener('focusout', hearLeft, true);
    page.defaultView?.removeEventListener('focus', lookSoon);
    stopWaiting();
  };
}

/** A panel is inert while it fades out. */
const isShown = (element: Element) =>
  element.isConnected && element.checkVisibility() && !element.closest('[inert]');

const isOff = (element: Element) => element.matches(':disabled');

function pathOf(start: Element, root: Element): Left['around'] {
  const path = [];
  for (let element: Element | null = start; element && element !== root; element = element.parentElement) {
    path.push({ element, next: element.nextElementSibling });
  }
  return [...path, { element: root, next: null }];
}

/** Never a button: a second Enter would press it. */
const ROW = 'li, tr, article';

function holdAround({ around }: Left): void {
  const at = around.findIndex(({ element }) => isShown(element) && !isOff(element));
  const next = around[at - 1]?.next;
  const place =
    next && isShown(next) && next.matches(ROW)
      ? next
      : around.slice(at).find(({ element }) => element.matches(ROW) || showsItsRing(element))?.element;
  if (place instanceof HTMLElement) holdFocus(place);
}

/** False for the layer of a canvas, or a list that is longer than the window: some of their edges cannot be seen. */
function showsItsRing(element: Element): boolean {
  const { top, right, bottom, left } = element.getBoundingClientRect();
  const { clientWidth, clientHeight } = element.ownerDocument.documentElement;
  return top > -1 && left > -1 && right < clientWidth + 1 && bottom < clientHeight + 1;
}
