import { localFolderPlaceOf } from '@velmora/core/ai-agent/environments/local-folder-place-of';
import {
  isLocalEnvironmentOfThisComputer,
  type WorkFolder,
} from '@velmora/core/ai-agent/environments/work-folder';
import type { EnvironmentActions } from '@velmora/core/coding/environment-actions';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { useOpenConversationRow } from '@velmora/hooks/ai-agent/chat/list/use-open-conversation-row';
import { useWorkFolders } from '@velmora/hooks/ai-agent/chat/visit/visit-store-hooks';
import { EnvironmentActionsContext } from '@velmora/hooks/coding/environment-actions-context';
import { useConversationEnvironmentActions } from '@velmora/hooks/coding/use-conversation-environment-actions';
import { useSteadyFolder } from '@velmora/hooks/coding/use-steady-folder';
import type { ReactNode } from 'react';
import { useThisComputer } from '../use-this-computer-id';

export interface ConversationEnvironment {
  conversationId: string | null;
  workFolderId: string | null;
  /** Null if it is not synced yet, or was deleted. */
  environment: WorkFolder | null;
  /** Null for a folder on another computer, and until this computer's id is read. */
  folder: LocalFolderPlace | null;
  actions: EnvironmentActions | null;
}

/** Returns the Environment of the open conversation. */
export function useConversationEnvironment(): ConversationEnvironment {
  const conversationId = useOpenConversationRow((row) => row?.id ?? null);
  const workFolderId = useOpenConversationRow((row) => row?.work_folder_id ?? null);
  const environment = useWorkFolders((state) => state.folders.find(({ id }) => id === workFolderId) ?? null);
  const thisComputerId = useThisComputer().computer.id ?? null;

  const isInReach =
    environment !== null &&
    (environment.kind === 'cloud' || isLocalEnvironmentOfThisComputer(environment, thisComputerId));
  const { folder } = useSteadyFolder(isInReach ? localFolderPlaceOf(environment) : null);
  const actions = useConversationEnvironmentActions(environment, thisComputerId);

  return { conversationId, workFolderId, environment, folder, actions };
}

export function ConversationEnvironmentActions({ children }: { children: ReactNode }) {
  return (
    <EnvironmentActionsContext value={useConversationEnvironment().actions}>
      {children}
    </EnvironmentActionsContext>
  );
}
