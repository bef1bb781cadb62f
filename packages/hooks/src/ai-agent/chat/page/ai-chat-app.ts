import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import { createContext } from 'react';
import { useRequiredContext } from '../../../shared/use-required-context';

/** What differs between the apps with an AI chat. */
export interface AiChatApp {
  addressing: {
    openAt(pathname: string): AiChatAddress;
    /** A hook. The returned function stays the same during the visit. */
    useGo(): GoToConversation;
  };
  offeredAgentsOf(agents: readonly OfferedAgent[]): OfferedAgent[];
}

export type AiChatAddress = { kind: 'redirect' } | ({ kind: 'page' } & AiChatPage);

export interface AiChatPage {
  conversationId: string | null;
  showsChat: boolean;
}

/** Navigates to a conversation, or to the chat without one. */
export type GoToConversation = (conversationId: string | null, options?: { replace?: boolean }) => void;

export const AiChatAppContext = createContext<AiChatApp | null>(null);

export const useAiChatApp = (): AiChatApp => useRequiredContext(AiChatAppContext, 'AiChatAppContext');
