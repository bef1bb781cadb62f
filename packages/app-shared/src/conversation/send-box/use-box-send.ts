import {
  type ChatSend,
  SEND_FAILED_NOTICE,
  SEND_UNSURE_NOTICE,
  type SendOutcome,
} from '@velmora/core/conversation/send-box/chat-send';
import { logError } from '@velmora/core/http/log-error';
import { siteNow } from '@velmora/core/time/site-time';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { atPress, type Press } from '@velmora/core/web/press/at-press';
import type { PickedUploadsState } from '@velmora/hooks/media-editor/asset/picked-uploads';
import { type StoreApi, createStore } from 'zustand';
import type { UnsentMessage } from './unsent-messages';
import type { UnsentReport } from './use-unsent-messages';
import { sentAssetsOf } from './attachments/send-box-uploads';
import type { BoxEdit } from './use-box-edit';
import { createUseKeptForPlace } from './use-kept-for-place';

/** Lets a screen send the message of the box in its own way, as 排程傳送 does. */
export interface SubmitBox {
  canSend: boolean;
  /**
   * The message stays in the box, which cannot be changed meanwhile, until `deliver` has resolved. It is removed if
   * that resolves to true.
   */
  submit: (deliver: (message: ChatSend) => Promise<boolean>) => Promise<void>;
}

/** Whether a `submit` is running, also while the person is elsewhere. Its text is what counts as unsaved. */
const useKeptSubmitting = createUseKeptForPlace<StoreApi<boolean>>(() => false);
export const useSubmitting = (keptPlace: string | null): StoreApi<boolean> =>
  useKeptSubmitting(keptPlace, () => createStore(() => false));

export interface BoxSendParts {
  canSend: boolean;
  words: string;
  attachments: PickedUploadsState;
  edit: BoxEdit | null;
  submitting: StoreApi<boolean>;
  /** Sends the message, and keeps it if that fails. */
  deliver(message: ChatSend): void;
  emptyBox(): void;
  focusBox(): void;
}

export interface BoxSend {
  send: () => void;
  submitBox: SubmitBox;
}

const FAILURE_LOG = 'The send box could not hand its message on:';

export function useBoxSend(box: BoxSendParts): BoxSend {
  const { canSend, words, attachments, edit, submitting, emptyBox, focusBox } = box;

  const message = (): ChatSend => {
    const assets = sentAssetsOf(attachments.items);
    return {
      // The first and the last cell of pasted rows may be empty.
      content: /\S\t/.test(words) ? words.replace(/^[^\S\t]+|[^\S\t]+$/g, '') : words.trim(),
      ...(assets.length > 0 && { assets }),
      ...(edit && { replacesMessageId: edit.replacesMessageId }),
    };
  };
  function clear(): void {
    attachments.takeOut();
    emptyBox();
    edit?.end();
  }

  return {
    send() {
      if (!canSend) return;
      const sent = message();
      clear();
      focusBox();
      box.deliver(sent);
    },
    submitBox: {
      canSend,
      async submit(deliver) {
        if (!canSend) return;
        const press = atPress();
        submitting.setState(true);
        try {
          if (await pageUnsavedWork.untilSaved(deliver(message()))) clear();
        } catch (error) {
          logError(FAILURE_LOG, error);
        }
        submitting.setState(false);
        press.ifStillWaiting(focusBox);
      },
    },
  };
}

export interface MessageDelivery extends Pick<UnsentMessage, 'place'> {
  onSend(message: ChatSend): Promise<SendOutcome>;
  report: UnsentReport;
  /** Given if the message is sent again. If that fails too, it returns to its place in the list. */
  again?: Pick<UnsentMessage, 'sentAt'> & { press: Press };
}

/** Sends a message that has left the box. If that fails, it is shown in the list as unsent. */
export async function deliverMessage(
  message: ChatSend,
  { place, onSend, report, again }: MessageDelivery,
): Promise<void> {
  const sentAt = again?.sentAt ?? siteNow().toISOString();
  let outcome: SendOutcome = { ok: false };
  try {
    outcome = await onSend(message);
  } catch (error) {
    logError(FAILURE_LOG, error);
  }
  if (outcome.ok) return outcome.whenUndelivered?.(report.onUndelivered);
  // Even if the second try is refused, the first one may have been saved.
  const clientId = outcome.clientId ?? message.clientId;
  const reason = outcome.reason || SEND_FAILED_NOTICE;
  const unsent: UnsentMessage = {
    place,
    message: clientId ? { ...message, clientId } : { ...message },
    reason: clientId && reason === SEND_FAILED_NOTICE ? SEND_UNSURE_NOTICE : reason,
    sentAt,
    isAwaited: again?.press.isStillWaiting() ?? false,
  };
  unsent.onRemoved = outcome.onSavedAfterAll?.(() => report.unsent.getState().remove(unsent));
  await report.onUnsent(unsent, !again && outcome.isTooEarly);
}
