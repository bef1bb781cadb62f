import { useState, type KeyboardEvent } from 'react';

export interface PopoverFocus {
  /** The menu's own element, as its `ref`. */
  holdMenu(element: HTMLElement | null): void;
  onOpenAutoFocus(event: Event): void;
  onMenuKeyDown(event: KeyboardEvent): void;
  focusMenu(): void;
}

/**
 * The focus of a menu of controls in a popover. It opens on the menu itself, since a control that took the focus would
 * open its list or its keyboard.
 */
export function popoverFocus(): PopoverFocus {
  let menu: HTMLElement | null = null;
  const focusMenu = () => menu?.focus({ preventScroll: true });

  return {
    holdMenu(element) {
      menu = element;
    },
    onOpenAutoFocus(event) {
      if (!menu) return;
      event.preventDefault();
      focusMenu();
    },
    onMenuKeyDown(event) {
      const { key, shiftKey, altKey, ctrlKey, metaKey, target, currentTarget } = event;
      const isShiftTab = key === 'Tab' && shiftKey && !altKey && !ctrlKey && !metaKey;
      if (!isShiftTab || target !== currentTarget || !menu) return;
      // From the menu itself, Shift+Tab would leave the popover.
      event.preventDefault();
      lastControlIn(menu)?.focus();
    },
    focusMenu,
  };
}

/** One for the life of a popover. */
export function usePopoverFocus(): PopoverFocus {
  const [focus] = useState(popoverFocus);
  return focus;
}

const CONTROLS = 'a[href], button, input, select, textarea, [tabindex], [contenteditable]';

/** The last element that Tab reaches. */
export const lastControlIn = (element: HTMLElement): HTMLElement | undefined =>
  [...element.querySelectorAll<HTMLElement>(CONTROLS)].findLast(
    (control) =>
      control.tabIndex >= 0 &&
      !control.matches(':disabled, [inert] *') &&
      control.checkVisibility({ visibilityProperty: true }),
  );
