import type { WorkFolder } from '@velmora/core/ai-agent/environments/work-folder';
import { type EnvironmentActions, environmentActionsOf } from '@velmora/core/coding/environment-actions';
import { useMemo } from 'react';
import { useAiChat, useAiChatStores } from '../ai-agent/chat/ai-chat-context';
import { useOptionalLocalFolderActions } from '../platform/platform-context';

/**
 * Every view reads again when the actions change, so they depend on as little as possible. A folder on this
 * computer is the same for all its conversations, and needs no connection.
 */
export function useConversationEnvironmentActions(
  environment: WorkFolder | null,
  thisComputerId: string | null,
): EnvironmentActions | null {
  const { id, kind, computer_id = null } = environment ?? {};
  const { http } = useAiChatStores().environment;
  const localFolderActions = useOptionalLocalFolderActions() ?? null;
  const conversationId = useAiChat((state) => (kind === 'cloud' && state.activeConversation?.id) || null);
  const online = useAiChat((state) => kind !== 'cloud' || state.online);

  return useMemo(() => {
    if (id === undefined || kind === undefined) return null;
    const folder = { id, kind, computer_id };
    return environmentActionsOf({ folder, conversationId, thisComputerId, localFolderActions, http, online });
  }, [id, kind, computer_id, conversationId, thisComputerId, localFolderActions, http, online]);
}
