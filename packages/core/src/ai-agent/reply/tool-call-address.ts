/** Identifies one tool call of a saved reply. */
export interface ToolCallAddress {
  conversationId: string;
  messageId: string;
  position: number;
}

export function toolCallDetailKey({ conversationId, messageId, position }: ToolCallAddress): string {
  return `${conversationId}/${messageId}/${position}`;
}
