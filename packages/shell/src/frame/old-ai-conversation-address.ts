import { replace, type LoaderFunctionArgs } from 'react-router';

/** Converts the address that AI conversations had in earlier versions, because old links still use it. */
export function oldAiConversationAddress({ params }: Pick<LoaderFunctionArgs, 'params'>): Response {
  const { conversationId } = params;
  const conversations = '/ai-agent/conversation';
  return replace(conversationId ? `${conversations}/${encodeURIComponent(conversationId)}` : conversations);
}
