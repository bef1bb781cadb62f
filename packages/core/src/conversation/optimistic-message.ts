const OPTIMISTIC_PREFIX = 'optimistic:';

/** The id of a message that the page shows until its synced row arrives. No row's id has this form. */
export function optimisticMessageId(newMessageId: () => string): string {
  return OPTIMISTIC_PREFIX + newMessageId();
}

export function isOptimisticMessage(message: { id: string }): boolean {
  return message.id.startsWith(OPTIMISTIC_PREFIX);
}
