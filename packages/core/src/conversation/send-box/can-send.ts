import type { SendButtonState } from './send-button';

export interface SendBoxState extends Pick<SendButtonState, 'online' | 'sending' | 'hasContent'> {
  /** Whether the chat exists, and the program has found it. */
  isReady: boolean;
  /** False while an attachment is being uploaded, or after its upload has failed. */
  hasUploaded: boolean;
  /** True if something else on the screen forbids sending, or is still writing into the box. */
  blocked: boolean;
}

/** The one rule for the send key, 送出 and 排程傳送. If it says no, they do nothing, and the text stays in the box. */
export const canSend = ({
  online,
  sending,
  hasContent,
  isReady,
  hasUploaded,
  blocked,
}: SendBoxState): boolean => online && isReady && !sending && hasContent && hasUploaded && !blocked;
