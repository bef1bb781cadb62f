import { systemTimers } from '../../time/timers';
import { lastAct } from '../press/at-press';
import { currentElementOf } from './current-element';
import { focusIsHeld } from './focus-is-held';
import { focusForNextTab } from './focus-for-next-tab';

/** The interval for checking whether a disabled button is enabled again. */
const LOOK_EVERY_MS = 100;

/**
 * How long to wait for a disabled button before the focus is moved away. Most requests take less time, and a focus ring
 * that appears elsewhere for a moment would be distracting.
 */
const STAYS_DISABLED_MS = 1000;

const DIALOG = '[role=dialog], [role=alertdialog]';

/** The element that had the focus, and the elements around it from the inside out, each with its next sibling. */
interface LeftElement {
  element: HTMLElement;
  around: readonly { element: Element; next: Element | null }[];
  /** The app that was open, as the first part of its address. */
  app: string | undefined;
}

/**
 * Pressing a button may remove the button itself, as 同意 in a question does. The browser then moves the focus to the
 * body, where the keyboard has no effect and screen readers lose their place. This moves the focus of a person who uses
 * the keyboard to the new element if the same button was drawn again, else to the next row, or else to the element
 * around it. Screens that know a better place can set the focus themselves: this waits two frames for them, and
 * they can still move the focus later.
 *
 * If a dialog or menu closes without returning the focus, it is returned to the element that had it before. If another
 * app is open by then, the focus moves to its page. While the dialog is open, the focus stays in it.
 *
 * A button that is disabled during its request gets the focus back. If it stays disabled, as Commit does when nothing
 * is left to commit, the focus moves to the element around it.
 */
export function restoreLostFocus(root: HTMLElement): () => void {
  const page = root.ownerDocument;
  let lost: { element: HTMLElement; dialog: HTMLElement | null; wasOff: boolean } | null = null;
  /** The last focused element within `root`. Dialogs and menus are outside of it. */
  let left: LeftElement | null = null;
  let stopWaiting = () => {};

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
      // The person has left the element, so the focus must not return to it when a dialog closes later.
      left = null;
      return;
    }
    if (!lastAct().isKey) {
      // The person has clicked elsewhere. The focus is not moved, even after a change to another window.
      lost = null;
      return;
    }
    const open = openDialogs();
    if (lost.element !== left.element && open.length > 0) {
      // The focus was lost in a dialog. If that was a question that has closed, the focus goes to the dialog below it.
      return lookInDialog(lost.element, open.find((dialog) => dialog === lost?.dialog) ?? open.at(-1)!);
    }

    const element = currentElementOf(left.element) ?? left.element;
    if (!isShown(element)) focusAround(left);
    else if (left.app !== openApp()) focusForNextTab(root.querySelector('main') ?? root);
    else if (isOff(element)) {
      if (waitedMs === STAYS_DISABLED_MS) focusAround(left);
      stopWaiting = systemTimers.after(LOOK_EVERY_MS, () => look(waitedMs + LOOK_EVERY_MS));
    } else {
      // While waiting for a button the person may have scrolled, so the page is not scrolled back to it. Any other
      // element is scrolled into view.
      element.focus({ preventScroll: element === lost.element });
      // If the element cannot have the focus any more, the element around it gets it.
      if (!focusIsHeld(page)) focusAround(left);
    }
  }

  /** While a dialog saves, its button and its fields are disabled, and the next Tab would leave the dialog. */
  function lookInDialog(element: HTMLElement, dialog: HTMLElement) {
    if (isShown(element) && !isOff(element)) return element.focus({ preventScroll: true });
    if (page.activeElement !== dialog) focusForNextTab(dialog);
    // After a refusal the button gets the focus again, so that Enter repeats the request.
    if (element.isConnected && isOff(element)) stopWaiting = systemTimers.after(LOOK_EVERY_MS, () => look(0));
  }

  const openApp = () => page.location.pathname.split('/')[1];

  const openDialogs = () =>
    [...page.querySelectorAll<HTMLElement>(DIALOG)].filter(
      (dialog) => !root.contains(dialog) && isShown(dialog),
    );

  const handleFocusOut = ({ target, isTrusted }: FocusEvent) => {
    // Radix uses an event of its own for toasts, in which no focus is moved.
    if (!isTrusted || !(target instanceof HTMLElement)) return;
    lost = { element: target, dialog: target.closest<HTMLElement>(DIALOG), wasOff: isOff(target) };
    if (root.contains(target)) left = { element: target, around: pathOf(target, root), app: openApp() };
    lookSoon();
  };

  // A box may be replaced when the person leaves it, such as the plain text box that is shown until an editor is loaded.
  // The Radix dialog around it then takes the focus, although the person has moved it to another box.
  let leaving: FocusEvent | null = null;
  const handleBlur = (event: FocusEvent) => void (leaving = event);
  const handleFocusIn = ({ target }: FocusEvent) => {
    const from = leaving?.target;
    const to = leaving?.relatedTarget;
    leaving = null;
    if (!(from instanceof Element && to instanceof HTMLElement && target instanceof Element)) return;
    if (target !== to && target.contains(to) && !from.isConnected) to.focus();
  };
  page.addEventListener('blur', handleBlur, true);
  page.addEventListener('focusin', handleFocusIn, true);
  page.addEventListener('focusout', handleFocusOut, true);
  // If an element is removed while another window is active, there is no `focusout` event.
  page.defaultView?.addEventListener('focus', lookSoon);
  return () => {
    page.removeEventListener('blur', handleBlur, true);
    page.removeEventListener('focusin', handleFocusIn, true);
    page.removeEventListener('focusout', handleFocusOut, true);
    page.defaultView?.removeEventListener('focus', lookSoon);
    stopWaiting();
  };
}

/** A panel is inert while it fades out. */
const isShown = (element: Element) =>
  element.isConnected && element.checkVisibility() && !element.closest('[inert]');

const isOff = (element: Element) => element.matches(':disabled');

function pathOf(start: Element, root: Element): LeftElement['around'] {
  const path = [];
  for (let element: Element | null = start; element && element !== root; element = element.parentElement) {
    path.push({ element, next: element.nextElementSibling });
  }
  return [...path, { element: root, next: null }];
}

/**
 * The elements that get the focus in place of a removed button. The next button does not, because pressing Enter again
 * would activate it.
 */
const ROW = 'li, tr, article';

function focusAround({ around }: LeftElement): void {
  const at = around.findIndex(({ element }) => isShown(element) && !isOff(element));
  const next = around[at - 1]?.next;
  const place =
    next && isShown(next) && next.matches(ROW)
      ? next
      : around.slice(at).find(({ element }) => element.matches(ROW) || isFullyInWindow(element))?.element;
  if (place instanceof HTMLElement) focusForNextTab(place);
}

/**
 * False if the element is larger than the window, such as a canvas or a long list, because parts of the focus ring
 * would not be visible.
 */
function isFullyInWindow(element: Element): boolean {
  const { top, right, bottom, left } = element.getBoundingClientRect();
  const { clientWidth, clientHeight } = element.ownerDocument.documentElement;
  return top > -1 && left > -1 && right < clientWidth + 1 && bottom < clientHeight + 1;
}
