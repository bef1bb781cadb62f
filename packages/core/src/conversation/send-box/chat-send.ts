import type { SentAsset } from '../message-attachments';

export const OFFLINE_SEND_NOTICE = '目前離線,無法送出訊息';

export const SEND_FAILED_NOTICE = '訊息未送出，請再試一次';

export const SEND_UNSURE_NOTICE = '沒有收到回應，訊息可能已經送出';

/** The message that a send box passes to its chat. */
export interface ChatSend {
  content: string;
  /** Left out if there are none. */
  assets?: SentAsset[];
  /** The id of the message that this one replaces, if an earlier message is being edited. */
  replacesMessageId?: string;
  /** Set if the same message was sent before and may have been saved. Its row is looked for under the same id. */
  clientId?: string;
}

/** Whether the site saved the message. */
export type SendOutcome = SavedSend | FailedSend;

export interface SavedSend {
  ok: true;
  /** Calls the listener if a customer's platform does not take the message, which may be known a minute later. */
  whenUndelivered?(listener: () => void): void;
}

export interface FailedSend {
  ok: false;
  /** An explanation for the person, if there is one. */
  reason?: string | null;
  /**
   * True if the message was not sent because the AI is still answering one from another window. It returns to the send
   * box, unless the person has typed on.
   */
  isTooEarly?: boolean;
  /**
   * The id under which the site may have saved the message. If it is sent again unchanged, it must have the same id.
   */
  clientId?: string;
  /**
   * Calls the listener if the message's row syncs after all, because a request may fail after the message was saved.
   * Not set if no request was sent. Returns a function that must be called when the message is no longer shown as
   * unsent, because the search reads at each new message.
   */
  onSavedAfterAll?(listener: () => void): () => void;
}
