import type { ChatSend, SendOutcome } from '@velmora/core/conversation/send-box/chat-send';
import { useAiChatStores } from '../ai-chat-context';
import { sendIfFirst } from '../sends/send-if-first';
import { useEnvironmentPick } from './use-environment-pick';
import type { TaskModeToggle } from './use-task-mode-toggle';

export interface SendBoxSendOptions {
  taskMode: TaskModeToggle;
  coding: boolean;
  scrollToBottom(): void;
}

export function useSendBoxSend({
  taskMode,
  coding,
  scrollToBottom,
}: SendBoxSendOptions): (message: ChatSend) => Promise<SendOutcome> {
  const stores = useAiChatStores();
  const { readyForTaskMessage } = useEnvironmentPick();

  return (message) => {
    // Scrolls when the message is sent, not when the reply ends, because the person may have scrolled up to read by
    // then.
    scrollToBottom();
    const send = {
      ...message,
      messages: stores.messages.getState().messages,
      sendMode: taskMode.sendMode(),
      coding,
      beforeTaskMessage: readyForTaskMessage(),
    };
    // The box only waits until the message is saved. If it waited for the end of the reply, closing the window during
    // the reply would ask about unsaved text.
    return new Promise((resolve, reject) => {
      sendIfFirst(stores, send, { onSaved: () => resolve({ ok: true }) }).then(resolve, reject);
    });
  };
}
