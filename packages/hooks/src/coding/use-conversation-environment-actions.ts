import type { Environment } from '@velmora/core/ai-agent/environments/environment';
import { type EnvironmentActions, environmentActionsOf } from '@velmora/core/coding/environment-actions';
import { useMemo } from 'react';
import { useAiChat, useAiChatStores } from '../ai-agent/chat/ai-chat-context';
import { useOptionalLocalFolderActions } from '../platform/platform-context';

/**
 * Everything is read again when the actions change, so they depend on as few values as possible. For a folder on this
 * computer, they are the same in all conversations and need no connection.
 */
export function useConversationEnvironmentActions(
  environment: Environment | null,
  thisComputerId: string | null,
): EnvironmentActions | null {
  const { id, kind, computer_id = null } = environment ?? {};
  const { http } = useAiChatStores().parts;
  const localFolderActions = useOptionalLocalFolderActions() ?? null;
  const conversationId = useAiChat((state) => (kind === 'cloud' && state.activeConversation?.id) || null);
  const online = useAiChat((state) => kind !== 'cloud' || state.online);

  return useMemo(() => {
    if (id === undefined || kind === undefined) return null;
    return environmentActionsOf({
      environment: { id, kind, computer_id },
      conversationId,
      thisComputerId,
      localFolderActions,
      http,
      online,
    });
  }, [id, kind, computer_id, conversationId, thisComputerId, localFolderActions, http, online]);
}
