import { KEPT_FOCUS } from './focus-is-held';

/** Sets the focus on an element that is not a control, so that the next Tab continues from there. */
export function focusForNextTab(place: HTMLElement): void {
  const hadTabIndex = place.hasAttribute('tabindex');
  const release = () => {
    // The whole window has lost the focus, and will return it to this element.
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
