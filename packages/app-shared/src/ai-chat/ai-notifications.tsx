import { useAiChat } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import type { AiChatEntry } from '@velmora/hooks/ai-agent/chat/entry/ai-chat-entry';
import { useMarkReadOnReturn } from '../conversation/start/use-mark-read-on-return';

/** Draws nothing: the program alerts through the computer's own notifications, and needs no web push. */
export function AiNotifications({ entry }: { entry: AiChatEntry }) {
  const markRead = useAiChat((state) => state.markOpenConversationRead);
  useMarkReadOnReturn(entry !== null, markRead);
  return null;
}
