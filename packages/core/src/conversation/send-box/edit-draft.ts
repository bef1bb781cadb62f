/** An earlier message whose words were put back into the send box. The next send replaces that message. */
export interface EditDraft {
  conversationId: string;
  messageId: string;
  /** What the box fills with. Null when it holds the words already, since a failed edit brought them back. */
  content: string | null;
  /** Counts the starts, so that editing the same message again fills the box again. */
  startedAt: number;
}

/** The suggested prompt that was pressed last. */
export interface StarterPromptPick {
  words: string;
  /** Counts the presses, so that pressing the same prompt again fills the box again. */
  pickedAt: number;
}

export function editDraftFor(
  draft: EditDraft | null | undefined,
  conversationId: string | null | undefined,
): EditDraft | null {
  return draft && draft.conversationId === conversationId ? draft : null;
}
