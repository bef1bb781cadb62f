const cardOf = (button: Element) => button.closest<HTMLElement>('[role=group]');

const focus = (card: Element | null | undefined) =>
  (card as HTMLElement | null | undefined)?.focus({ preventScroll: true });

/** Moves the focus to the button's card. For a button that is disabled when it is pressed, and then loses the focus. */
export const focusCard = (button: Element): void => focus(cardOf(button));

/** Moves the focus to the next card, or to the previous one if there is none. For buttons that remove their card. */
export function focusNextCard(button: Element): void {
  const card = cardOf(button);
  focus(card?.nextElementSibling ?? card?.previousElementSibling);
}
