import type { SentAsset } from '../message-attachments';

export const OFFLINE_SEND_NOTICE = '目前離線,無法送出訊息';

export const SEND_FAILED_NOTICE = '訊息未送出，請再試一次';

export const SEND_UNSURE_NOTICE = '沒有收到回應，訊息可能已經送出';

/** The message that a send box hands on. */
export interface ChatSend {
  content: string;
  /** Only set when there is at least one. */
  assets?: SentAsset[];
  /** Only set while an earlier message is being edited. */
  replacesMessageId?: string;
}

/** Whether the site kept a message. */
export type SendOutcome = { ok: true } | UnkeptSend;

export interface UnkeptSend {
  ok: false;
  /** A sentence for the person, where there is one. */
  reason?: string | null;
  /**
   * Calls the listener if the message's row syncs after all, since a request can fail whose message was saved. Not
   * set when nothing was posted.
   */
  onTurnedUp?(listener: () => void): void;
}
