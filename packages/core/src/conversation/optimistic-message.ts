const OPTIMISTIC_PREFIX = 'optimistic:';

/** A new id for a message that is shown until its row has synced. The ids of rows never look like this. */
export function optimisticMessageId(newMessageId: () => string): string {
  return OPTIMISTIC_PREFIX + newMessageId();
}

export function isOptimisticMessage(message: { id: string }): boolean {
  return message.id.startsWith(OPTIMISTIC_PREFIX);
}
