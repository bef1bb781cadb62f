import type { ChatConfig } from '@velmora/core/conversation/chat-config';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { createContext } from 'react';
import { useRequiredContext } from '../../../shared/use-required-context';

/** The data that was read when the app started. Use the same object as long as both values stay the same. */
export interface AiChatStartData {
  config: ChatConfig;
  /** Null until the local database is open. */
  localChatStore: LocalChatReader | null;
}

export const AiChatStartDataContext = createContext<AiChatStartData | null>(null);

export const useAiChatStartData = (): AiChatStartData =>
  useRequiredContext(AiChatStartDataContext, 'AiChatStartDataContext');

export function useAiAgentChatConfig(): ChatConfig {
  return useAiChatStartData().config;
}
