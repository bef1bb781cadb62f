import type { ChatSend, SendOutcome, WaitInList } from '@velmora/core/conversation/send-box/chat-send';
import { useAiChatStores } from '../ai-chat-context';
import { useAiAgentChatStartup } from '../page/ai-agent-chat-startup';
import { sendInTurn } from '../sends/send-in-turn';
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
}: SendBoxSendOptions): (message: ChatSend, waitInList: WaitInList) => Promise<SendOutcome> {
  const stores = useAiChatStores();
  const { openLocalChatStore } = useAiAgentChatStartup();
  const { readyForTaskMessage } = useEnvironmentPick();

  return (message, waitInList) => {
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
    // The box does not wait for the end of the reply. Until then, closing the window would ask about an unsaved text.
    return new Promise((resolve, reject) => {
      const onSaved = () => resolve({ ok: true });
      const parts = { openDatabase: openLocalChatStore, waitInList, onSaved };
      sendInTurn(stores, send, parts).then(resolve, reject);
    });
  };
}
