import type { KeyboardEvent } from 'react';

const STEPS: Partial<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };

/**
 * Tab reaches the newest message of a list, and the arrow keys move to the others. The next Tab reaches the buttons of
 * the message.
 */
export function stepBetweenMessages(event: KeyboardEvent<HTMLElement>): void {
  const { target, currentTarget, key } = event;
  const step = STEPS[key];
  if (!step || !(target instanceof HTMLElement) || !target.matches('[data-message-id][tabindex]')) return;
  const messages = [...currentTarget.querySelectorAll<HTMLElement>('[data-message-id][tabindex]')];
  event.preventDefault();
  messages[messages.indexOf(target) + step]?.focus();
}
