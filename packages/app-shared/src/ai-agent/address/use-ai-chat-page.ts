import { type AiChatPage, useAiChatApp } from '@velmora/hooks/ai-agent/chat/page/ai-chat-app';
import { useLocation } from 'react-router';

/** What the address shows, or null while it is a redirect. */
export function useAiChatPage(): AiChatPage | null {
  const address = useAiChatApp().addressing.openAt(useLocation().pathname);
  return address.kind === 'page' ? address : null;
}
