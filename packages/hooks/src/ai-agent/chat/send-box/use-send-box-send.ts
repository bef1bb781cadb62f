import type { ChatSend, SendOutcome } from '@velmora/core/conversation/send-box/chat-send';
import { useAiChatStores } from '../ai-chat-context';
import { sendFromSendBox } from '../sends/send-from-send-box';
import { useEnvironmentPick } from './use-environment-pick';
import type { TaskModeToggle } from './use-task-mode-toggle';

export interface SendBoxSendOptions {
  taskMode: TaskModeToggle;
  coding: boolean;
  onRefusal(words: string): void;
  scrollToBottom(): void;
}

export function useSendBoxSend({
  taskMode,
  coding,
  onRefusal,
  scrollToBottom,
}: SendBoxSendOptions): (message: ChatSend) => Promise<SendOutcome> {
  const { chat, messages } = useAiChatStores();
  const { readyForTaskMessage } = useEnvironmentPick();

  return (message) => {
    // Scrolls when the message is sent, not when the reply ends, because the person may have scrolled up to read by
    // then.
    scrollToBottom();
    const onScreen = messages.getState().messages;
    const send = {
      ...message,
      messages: onScreen,
      sendMode: taskMode.sendMode(),
      coding,
      beforeTaskMessage: readyForTaskMessage(),
    };
    // The box does not wait for the end of the reply. Until then, closing the window would ask about an unsaved text.
    return new Promise((resolve, reject) => {
      const onSaved = () => resolve({ ok: true });
      sendFromSendBox(chat, send, { onRefusal, onSaved }).then(resolve, reject);
    });
  };
}
