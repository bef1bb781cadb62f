import type { SentAsset } from '../message-attachments';

/** An earlier message whose text was put back into the send box. The next send replaces that message. */
export interface EditDraft {
  messageId: string;
  content: string;
  /** The attachments of that message, which are put into the box too. Otherwise the edit would remove them. */
  assets?: readonly SentAsset[];
  /** A number that grows with each start, so that editing the same message again fills the box again. */
  startedAt: number;
}

/** The suggested prompt that was clicked last. */
export interface StarterPromptPick {
  words: string;
  /** A number that grows with each click, so that clicking the same prompt again fills the box again. */
  pickedAt: number;
}
