import { currentElementOf } from '@velmora/core/web/keyboard/current-element';
import { loopTab } from '@velmora/core/web/keyboard/tab-loop';
import { useCallback, useEffect, useInsertionEffect, useLayoutEffect, useState, type RefObject } from 'react';
import { useLatest } from './use-latest';
import { useLayer } from './use-layer';
import { usePageKeys } from './use-page-keys';

/** The two handlers of the focus scope around a dialog's card. */
export interface DialogFocus {
  onMountAutoFocus(event: Event): void;
  onUnmountAutoFocus(event: Event): void;
}

/** What had the focus before each dialog, by its card. */
const OPENERS = new WeakMap<Element, readonly HTMLElement[]>();

/**
 * Puts the keyboard on the card itself, not on its ×, and at the end back where it was, or on to what `next` finds
 * on the page by then.
 */
export function useDialogFocus(
  card: RefObject<HTMLElement | null>,
  next?: () => HTMLElement | null,
): DialogFocus {
  const latestNext = useLatest(next);
  // Noted while drawing: what the dialog holds may take the keyboard as soon as it is on the page.
  const [before] = useState(() => withOpeners(document.activeElement));
  const askers = useFirstFocusAskers();
  useLayoutEffect(() => {
    if (card.current) OPENERS.set(card.current, before);
  }, [card, before]);
  useLayer(card);

  // Radix's scope lets the keyboard out while a list is open under a text box that keeps the focus.
  usePageKeys((event) => card.current && loopTab(event, card.current), { within: () => card.current });

  const onMountAutoFocus = useCallback(
    (event: Event) => {
      event.preventDefault();
      const field = askers.findLast((element) => card.current?.contains(element));
      (field ?? card.current)?.focus({ preventScroll: true });
    },
    [card, askers],
  );
  const onUnmountAutoFocus = useCallback(
    (event: Event) => {
      event.preventDefault();
      if (isReplaced(event.target as Element)) return;
      // A panel that fades out is inert, and its buttons take no focus.
      const target =
        latestNext.read()?.() ??
        before.map(currentElementOf).find((element) => element?.closest('[inert]') === null);
      target?.focus({ preventScroll: true });
    },
    [before, latestNext],
  );
  return { onMountAutoFocus, onUnmountAutoFocus };
}

/**
 * The elements that asked for the focus while the dialog was first drawn. The dialog or menu below still traps
 * the focus then, and takes it back from them.
 */
function useFirstFocusAskers(): HTMLElement[] {
  const [{ askers, listen, stop }] = useState(() => {
    const heard: HTMLElement[] = [];
    const note = ({ relatedTarget }: FocusEvent) => {
      if (relatedTarget instanceof HTMLElement) heard.push(relatedTarget);
    };
    return {
      askers: heard,
      listen: () => window.addEventListener('focusout', note, true),
      stop: () => window.removeEventListener('focusout', note, true),
    };
  });
  // The only effect that runs before the `autoFocus` of a child.
  useInsertionEffect(() => {
    listen();
    return stop;
  }, [listen, stop]);
  useEffect(() => stop(), [stop]);
  return askers;
}

/** The dialog that now has the focus was opened from this one, which closed for it. */
function isReplaced(card: Element): boolean {
  const next = document.activeElement?.closest('[role=dialog]');
  return next ? (OPENERS.get(next) ?? []).some((opener) => card.contains(opener)) : false;
}

/**
 * A menu's row goes with its menu as it opens a dialog, and a dialog's button with a dialog that is replaced.
 * Whatever opened that menu or dialog then stands in for it.
 */
function withOpeners(focused: Element | null): HTMLElement[] {
  const elements: HTMLElement[] = [];
  for (let at = focused; at instanceof HTMLElement && at !== document.body; at = openerOf(at)) {
    elements.push(at);
  }
  return elements;
}

function openerOf(element: Element): Element | null {
  const box = element.closest('[role=menu], [role=dialog]');
  if (!box) return null;
  const [opener = null] = OPENERS.get(box) ?? [];
  return opener ?? (box.id ? document.querySelector(`[aria-controls="${CSS.escape(box.id)}"]`) : null);
}
