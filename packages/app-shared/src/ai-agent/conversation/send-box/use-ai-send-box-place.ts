import { useAiChat, useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { sendBoxOnScreen } from '@velmora/hooks/ai-agent/chat/store/conversation-slice';

/** The key of the send box on the screen, under which its text and its unsent messages are kept. */
export function useAiSendBoxPlace(): string {
  const { parts } = useAiChatStores();
  return `${parts.app}:${useAiChat(sendBoxOnScreen)}`;
}
