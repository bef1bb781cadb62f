import { KEPT_FOCUS } from './focus-is-held';

/** Puts the focus on an element that is no control. The next Tab goes on from there. */
export function holdFocus(place: HTMLElement): void {
  const hadTabIndex = place.hasAttribute('tabindex');
  const release = () => {
    // Only the window lost the focus.
    if (document.activeElement === place) return;
    place.removeEventListener('blur', release);
    place.removeAttribute(KEPT_FOCUS);
    if (!hadTabIndex) place.removeAttribute('tabindex');
  };
  if (!hadTabIndex) place.tabIndex = -1;
  place.setAttribute(KEPT_FOCUS, '');
  place.addEventListener('blur', release);
  place.focus({ preventScroll: true });
}
