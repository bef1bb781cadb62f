import type { KeyboardEvent } from 'react';

const STEPS: Partial<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };

/**
 * Tab reaches the newest message of a list, and the arrow keys go on from there. The buttons of a message, which the
 * mouse finds over it, follow with the next Tab.
 */
export function stepBetweenMessages(event: KeyboardEvent<HTMLElement>): void {
  const { target, currentTarget, key } = event;
  const step = STEPS[key];
  if (!step || !(target instanceof HTMLElement) || !target.matches('[data-message-id][tabindex]')) return;
  const messages = [...currentTarget.querySelectorAll<HTMLElement>('[data-message-id][tabindex]')];
  event.preventDefault();
  messages[messages.indexOf(target) + step]?.focus();
}
