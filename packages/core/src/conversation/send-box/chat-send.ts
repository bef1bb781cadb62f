import type { SentAsset } from '../message-attachments';

export const OFFLINE_SEND_NOTICE = '目前離線,無法送出訊息';

export const SEND_FAILED_NOTICE = '訊息未送出，請再試一次';

/** The message that a send box hands on. */
export interface ChatSend {
  content: string;
  /** Only set when there is at least one. */
  assets?: SentAsset[];
  /** Only set while an earlier message is being edited. */
  replacesMessageId?: string;
}

/** Whether the site kept a message. `reason` is a sentence for the person, where there is one. */
export type SendOutcome = { ok: true } | { ok: false; reason?: string | null };
