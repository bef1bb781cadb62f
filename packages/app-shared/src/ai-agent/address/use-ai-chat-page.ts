import { type AiChatPage, useAiChatApp } from '@velmora/hooks/ai-agent/chat/page/ai-chat-app';
import { useLocation } from 'react-router';

/** The chat for the current address, or null while the address is being redirected. */
export function useAiChatPage(): AiChatPage | null {
  const address = useAiChatApp().addressing.openAt(useLocation().pathname);
  return address.kind === 'page' ? address : null;
}
