/*
 * Translates between the addresses of the coding app and the conversation ids of the shared chat:
 * `openAt` reads a path, and `useGo` returns the function that writes one.
 */
import { useAddressWriter } from '@velmora/app-shared/address/use-address-writer';
import { CODING_PATH, codingConversationPath, readCodingAddress } from '@velmora/core/coding/coding-address';
import { agentsForCoding } from '@velmora/core/coding/coding-agents';
import type {
  AiChatAddress,
  AiChatApp,
  GoToConversation,
} from '@velmora/hooks/ai-agent/chat/page/ai-chat-app';
import { useCallback } from 'react';

/** What the shared AI chat needs from this app: its addresses, and the Agents that it offers. */
export const CODING_CHAT_APP: AiChatApp = {
  addressing: { openAt, useGo },
  offeredAgentsOf: agentsForCoding,
};

function openAt(pathname: string): AiChatAddress {
  const address = readCodingAddress(pathname);
  if (address.kind === 'redirect') return { kind: 'redirect' };
  // A page that is not a conversation, such as a draft, gives null here. The chat is shown on it
  // all the same.
  const conversationId = address.page.view === 'conversation' ? address.page.conversationId : null;
  return { kind: 'page', conversationId, showsChat: true };
}

function useGo(): GoToConversation {
  const writer = useAddressWriter();
  // The function stays the same as long as `writer` does, so it can be a dependency of effects
  // without making them run on each render. A null id leads to the start page.
  return useCallback(
    (id, { replace = false } = {}) =>
      writer.write(id === null ? CODING_PATH : codingConversationPath(id), { replace }),
    [writer],
  );
}
