import { replace, type LoaderFunctionArgs } from 'react-router';

/** Links from outside still hold the address that the conversations of the AI had once. */
export function oldAiConversationAddress({ params }: Pick<LoaderFunctionArgs, 'params'>): Response {
  const { conversationId } = params;
  const conversations = '/ai-agent/conversation';
  return replace(conversationId ? `${conversations}/${encodeURIComponent(conversationId)}` : conversations);
}
