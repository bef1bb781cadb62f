import {
  type ChatSend,
  SEND_FAILED_NOTICE,
  SEND_UNSURE_NOTICE,
  type SendOutcome,
  type WaitInList,
} from '@velmora/core/conversation/send-box/chat-send';
import { logError } from '@velmora/core/http/log-error';
import { siteNow } from '@velmora/core/time/site-time';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { atPress, type Press } from '@velmora/core/web/press/at-press';
import type { PickedUploadsState } from '@velmora/hooks/media-editor/asset/picked-uploads';
import type { UnsentMessage } from './unsent-messages';
import type { UnsentReport } from './use-unsent-messages';
import { sentAssetsOf } from './attachments/send-box-uploads';
import type { BoxEdit } from './use-box-edit';

/** Lets a screen send the message of the box in its own way, as 排程傳送 does. */
export interface SubmitBox {
  canSend: boolean;
  /**
   * If `deliver` resolves to a reason why the message was not taken, it returns to the box, or to the list if the person has
   * typed on.
   */
  submit: (deliver: (message: ChatSend) => Promise<string | null>) => Promise<void>;
}

export interface BoxSendParts {
  /** Whether the screen allows sending. */
  free: boolean;
  /**
   * False offline and while the AI replies. Only Enter then takes the message out of the box, and it waits in the list. Otherwise
   * whoever types on without looking up would join it to the next one.
   */
  goesOut: boolean;
  words: string;
  attachments: PickedUploadsState;
  edit: BoxEdit | null;
  /** Sends the message, and keeps it if that fails. */
  deliver(message: ChatSend): void;
  onRefused(message: ChatSend, reason: string): void;
  emptyBox(): void;
  focusBox(): void;
}

export interface BoxSend {
  canSend: boolean;
  hasContent: boolean;
  send: () => void;
  submitBox: SubmitBox;
}

const FAILURE_LOG = 'The send box could not hand its message on:';

export function useBoxSend({
  free,
  goesOut,
  words,
  attachments,
  edit,
  deliver: deliverMessage,
  onRefused,
  emptyBox,
  focusBox,
}: BoxSendParts): BoxSend {
  const hasContent = words.trim() !== '' || attachments.items.length > 0;
  const canSend = hasContent && free && goesOut;

  /** What is still being uploaded is uploaded on, and the message waits for it. */
  function takeMessage(): ChatSend {
    const assets = sentAssetsOf(attachments.handOver());
    emptyBox();
    edit?.end();
    focusBox();
    return {
      // The first and the last cell of pasted rows may be empty.
      content: /\S\t/.test(words) ? words.replace(/^[^\S\t]+|[^\S\t]+$/g, '') : words.trim(),
      ...(assets.length > 0 && { assets }),
      ...(edit && { replacesMessageId: edit.replacesMessageId }),
    };
  }

  function send(): void {
    if (hasContent && free) deliverMessage(takeMessage());
  }

  const submit: SubmitBox['submit'] = async (deliver) => {
    if (!canSend) return;
    const press = atPress();
    const message = takeMessage();
    const refusal = await pageUnsavedWork.untilSaved(deliver(message)).catch((error: unknown) => {
      logError(FAILURE_LOG, error);
      return SEND_FAILED_NOTICE;
    });
    if (refusal !== null) onRefused(message, refusal);
    press.ifStillWaiting(focusBox);
  };

  return { canSend, hasContent, send, submitBox: { canSend, submit } };
}

export interface MessageDelivery extends Pick<UnsentMessage, 'place' | 'conversationId'> {
  onSend(message: ChatSend, waitInList: WaitInList): Promise<SendOutcome>;
  report: UnsentReport;
  /** Given if the message is sent again. If that fails too, it returns to its place in the list. */
  again?: Pick<UnsentMessage, 'sentAt' | 'triedAt'> & { press: Press };
}

/** Sends a message that has left the box. If that fails, it is shown in the list as unsent. */
export async function deliverMessage(
  message: ChatSend,
  { place, conversationId, onSend, report, again }: MessageDelivery,
): Promise<void> {
  const sentAt = again?.sentAt ?? siteNow().toISOString();
  let waitedUntil: string | undefined;
  const waitInList: WaitInList = async (turn) => {
    const { add, remove } = report.unsent.getState();
    const waiting = { place, conversationId, message, reason: null, sentAt };
    add(waiting);
    await Promise.allSettled([turn]);
    const isStillWanted = report.unsent.getState().messages.some((each) => each.message === message);
    remove(waiting);
    waitedUntil = siteNow().toISOString();
    return isStillWanted;
  };
  let outcome: SendOutcome = { ok: false };
  try {
    // The box is already empty, so this is what warns about the unsent text when the window is closed.
    outcome = await pageUnsavedWork.untilSaved(onSend(message, waitInList));
  } catch (error) {
    logError(FAILURE_LOG, error);
  }
  if (outcome.ok) return outcome.whenUndelivered?.(report.onUndelivered);
  // Even if the second try is refused, the first one may have been saved.
  const clientId = outcome.clientId ?? message.clientId;
  const reason = outcome.reason || SEND_FAILED_NOTICE;
  const unsent: UnsentMessage = {
    place,
    conversationId,
    message: clientId ? { ...message, clientId } : { ...message },
    reason: clientId && reason === SEND_FAILED_NOTICE ? SEND_UNSURE_NOTICE : reason,
    sentAt,
    triedAt: again?.triedAt ?? outcome.triedAt ?? waitedUntil,
    isAwaited: again?.press.isStillWaiting() ?? false,
  };
  unsent.onRemoved = outcome.onTurnedUp?.(() => report.unsent.getState().remove(unsent));
  await report.onUnsent(unsent);
}
