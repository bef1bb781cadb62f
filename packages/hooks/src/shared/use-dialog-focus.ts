import { firstBoxIn, isWriting, writeIn } from '@velmora/core/web/first-box';
import { currentElementOf } from '@velmora/core/web/keyboard/current-element';
import { loopTab } from '@velmora/core/web/keyboard/tab-loop';
import { useCallback, useLayoutEffect, useState, type RefObject } from 'react';
import { useLatest } from './use-latest';
import { useLayer } from './use-layer';
import { usePageKeys } from './use-page-keys';

/** The two handlers for the focus scope around a dialog. */
export interface DialogFocus {
  onMountAutoFocus(event: Event): void;
  onUnmountAutoFocus(event: Event): void;
}

/** For each open dialog or menu, the elements that may get the focus when it closes. */
const OPENERS = new WeakMap<Element, readonly HTMLElement[]>();

/** Sets the element to which the focus returns from a menu, and from the dialogs that it opens. */
export const setOpener = (menu: Element, opener: HTMLElement): unknown =>
  OPENERS.set(menu, withOpeners(opener));

export interface DialogFocusOptions {
  /** Returns the element that gets the focus when the dialog has closed. The default is the one that opened it. */
  next?: () => HTMLElement | null;
  /** Whether its first text box gets the focus. In a dialog that is mostly read, a stray key would change something. */
  writesAtOnce?: boolean;
}

/**
 * When a dialog opens, the focus goes to its first text box or to the dialog itself, and not to its × button. When it
 * closes, the focus returns to where it was.
 */
export function useDialogFocus(
  card: RefObject<HTMLElement | null>,
  { next, writesAtOnce = false }: DialogFocusOptions = {},
): DialogFocus {
  const latestNext = useLatest(next);
  // Read during the first render, because the content of the dialog may take the focus as soon as it is mounted.
  const [before] = useState(() => withOpeners(document.activeElement));
  useLayoutEffect(() => {
    if (card.current) OPENERS.set(card.current, before);
  }, [card, before]);
  useLayer(card);

  // Radix lets the focus leave a dialog while a list is open below a text input that keeps the focus.
  usePageKeys((event) => card.current && loopTab(event, card.current), { within: () => card.current });

  const onMountAutoFocus = useCallback(
    (event: Event) => {
      event.preventDefault();
      const box = writesAtOnce ? firstBoxIn(card.current) : null;
      if (box) writeIn(box);
      else card.current?.focus({ preventScroll: true });
    },
    [card, writesAtOnce],
  );
  const onUnmountAutoFocus = useCallback(
    (event: Event) => {
      event.preventDefault();
      // The dialog may have opened a screen whose text box has the focus, such as a new chat.
      if (isWriting() || isReplaced(event.target as Element)) return;
      (latestNext.read()?.() ?? firstShown(before))?.focus({ preventScroll: true });
    },
    [before, latestNext],
  );
  return { onMountAutoFocus, onUnmountAutoFocus };
}

/** Returns the focus from a closed menu to its opener. */
export const focusOpener = (menu: Element): void =>
  firstShown(OPENERS.get(menu) ?? [])?.focus({ preventScroll: true });

/** A panel that fades out is inert, and its buttons cannot get the focus. */
const firstShown = (elements: readonly HTMLElement[]) =>
  elements.map(currentElementOf).find((element) => element?.closest('[inert]') === null);

/** Whether this dialog was closed because another one was opened from it, which now has the focus. */
function isReplaced(card: Element): boolean {
  const next = document.activeElement?.closest('[role=dialog]');
  return next ? (OPENERS.get(next) ?? []).some((opener) => card.contains(opener)) : false;
}

/**
 * If a menu item or a button in a dialog opens another dialog, it is removed together with its menu or dialog. The
 * focus then returns to the element that opened that one.
 */
function withOpeners(focused: Element | null): HTMLElement[] {
  const elements = new Set<HTMLElement>();
  // The focus may have gone back and forth between two panels, so that each of them counts as the opener of the other.
  for (
    let at = focused;
    at instanceof HTMLElement && at !== document.body && !elements.has(at);
    at = openerOf(at)
  )
    elements.add(at);
  return [...elements];
}

function openerOf(element: Element): Element | null {
  const box = element.closest('[role=menu], [role=dialog]');
  if (!box) return null;
  const [opener = null] = OPENERS.get(box) ?? [];
  return opener ?? (box.id ? document.querySelector(`[aria-controls="${CSS.escape(box.id)}"]`) : null);
}
