import { useState, type KeyboardEvent } from 'react';

export interface PopoverFocus {
  /** Pass it as the `ref` of the menu's element. */
  holdMenu(element: HTMLElement | null): void;
  onOpenAutoFocus(event: Event): void;
  onMenuKeyDown(event: KeyboardEvent): void;
  focusMenu(): void;
}

/** Handles the focus of a popover with inputs. When it opens, the menu itself gets the focus, and no control in it. */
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

/** Created once for each mounted popover. */
export function usePopoverFocus(): PopoverFocus {
  const [focus] = useState(popoverFocus);
  return focus;
}

const CONTROLS = 'a[href], button, input, select, textarea, [tabindex], [contenteditable]';

/** The last element that can be reached with Tab. */
export const lastControlIn = (element: HTMLElement): HTMLElement | undefined =>
  [...element.querySelectorAll<HTMLElement>(CONTROLS)].findLast(
    (control) =>
      control.tabIndex >= 0 &&
      !control.matches(':disabled, [inert] *') &&
      control.checkVisibility({ visibilityProperty: true }),
  );
