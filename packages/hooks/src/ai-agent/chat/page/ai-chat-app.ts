import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import { createContext, useContext } from 'react';

/** What differs between the apps that draw the AI chat. */
export interface AiChatApp {
  addressing: {
    openAt(pathname: string): AiChatAddress;
    /** A hook. The function that it returns stays the same for the visit. */
    useGo(): GoToConversation;
  };
  offeredAgentsOf(agents: readonly OfferedAgent[]): OfferedAgent[];
}

export type AiChatAddress = { kind: 'redirect' } | ({ kind: 'page' } & AiChatPage);

export interface AiChatPage {
  conversationId: string | null;
  showsChat: boolean;
}

/** Writes the chat's address of a conversation, or of none. */
export type GoToConversation = (conversationId: string | null, options?: { replace?: boolean }) => void;

export const AiChatAppContext = createContext<AiChatApp | null>(null);

export function useAiChatApp(): AiChatApp {
  const app = useContext(AiChatAppContext);
  if (!app) throw new Error('This screen must be drawn inside an AiChatAppContext.');
  return app;
}
