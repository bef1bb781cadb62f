const cardOf = (button: Element) => button.closest<HTMLElement>('[role=group]');

const focus = (card: Element | null | undefined) =>
  (card as HTMLElement | null | undefined)?.focus({ preventScroll: true });

/** For a button that is disabled by its own press, because it would lose the focus. */
export const focusCard = (button: Element): void => focus(cardOf(button));

/** For a button that removes its own card. */
export function focusNextCard(button: Element): void {
  const card = cardOf(button);
  focus(card?.nextElementSibling ?? card?.previousElementSibling);
}
