import { hearPresses, wasKeyPressedLast } from './key-pressed-last';
import { isTabStop } from './tab-loop';

/** For a control that left the page after it had the focus: the one that stood beside it. */
const STAND_INS = new WeakMap<Element, HTMLElement>();

/**
 * A control that leaves the page while it has the focus, as the row of a deleted thing does, drops the focus to the
 * page's body, and the next Tab begins at the title bar. For a person at the keyboard, the focus goes on to the
 * control beside it instead. A dialog's own focus scope does the same inside the dialog.
 * This is a React ref for the part of the page to watch.
 */
export function passOnRemovedFocus(root: HTMLElement | null): (() => void) | undefined {
  if (!root) return undefined;
  hearPresses(root.ownerDocument);
  let last: HTMLElement | null = null;
  const note = ({ target }: FocusEvent) => {
    last = target as HTMLElement;
  };
  const observer = new MutationObserver((changes) => {
    if (!last || last.isConnected) return;
    const gone = last;
    last = null;
    const again = drawnAgain(gone);
    const change = changes.findLast(
      ({ target, removedNodes }) =>
        target.isConnected && [...removedNodes].some((removed) => removed.contains(gone)),
    );
    const beside = again ?? (change && controlBeside(root, change));
    if (!beside) return;
    STAND_INS.set(gone, beside);
    if (document.activeElement === document.body && wasKeyPressedLast(document)) beside.focus();
  });
  root.addEventListener('focusin', note);
  observer.observe(root, { childList: true, subtree: true });
  return () => {
    root.removeEventListener('focusin', note);
    observer.disconnect();
  };
}

/** The control that gets the focus in place of one that may be gone by now. */
export function standInFor(element: HTMLElement): HTMLElement | null {
  if (element.isConnected) return element;
  const standIn = STAND_INS.get(element);
  return drawnAgain(element) ?? (standIn ? standInFor(standIn) : null);
}

/** A list that was read again has new buttons, and a moved card is a new one. The same `data-focus-key` marks the same. */
function drawnAgain({ dataset: { focusKey } }: HTMLElement): HTMLElement | null {
  return focusKey ? document.querySelector(`[data-focus-key="${CSS.escape(focusKey)}"]`) : null;
}

/** The first control in what followed the removed part, else in what came before it, from the inside outwards. */
function controlBeside(
  root: HTMLElement,
  { target, nextSibling, previousSibling }: MutationRecord,
): HTMLElement | null {
  let [after, before] = [nextSibling, previousSibling];
  for (let parent: Node | null = target; parent && root.contains(parent); parent = parent.parentNode) {
    for (let at = after; at; at = at.nextSibling) {
      const control = firstControl(at);
      if (control) return control;
    }
    for (let at = before; at; at = at.previousSibling) {
      const control = firstControl(at);
      if (control) return control;
    }
    [after, before] = [parent.nextSibling, parent.previousSibling];
  }
  return null;
}

function firstControl(part: Node): HTMLElement | null {
  if (!(part instanceof HTMLElement) || !part.isConnected || part.closest('[inert]')) return null;
  return [part, ...part.querySelectorAll<HTMLElement>('*')].find(isTabStop) ?? null;
}
