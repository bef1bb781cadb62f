/*
 * Works out which Environment the open conversation belongs to and what can be done with it from
 * this computer. The ids come from the conversation row, the Environment is looked up among the
 * synced ones, and the folder and the actions are derived from that result. The component at the
 * end shares only the actions, through a context, with what is rendered inside it.
 */
import { localFolderPlaceOf } from '@velmora/core/ai-agent/environments/local-folder-place-of';
import {
  isLocalEnvironmentOfThisComputer,
  type Environment,
} from '@velmora/core/ai-agent/environments/environment';
import type { EnvironmentActions } from '@velmora/core/coding/environment-actions';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { useOpenConversationRow } from '@velmora/hooks/ai-agent/chat/list/use-open-conversation-row';
import { useEnvironments } from '@velmora/hooks/ai-agent/chat/visit/visit-store-hooks';
import { EnvironmentActionsContext } from '@velmora/hooks/coding/environment-actions-context';
import { useConversationEnvironmentActions } from '@velmora/hooks/coding/use-conversation-environment-actions';
import { useSteadyFolder } from '@velmora/hooks/coding/use-steady-folder';
import type { ReactNode } from 'react';
import { useThisComputer } from '../use-this-computer-id';

export interface ConversationEnvironment {
  conversationId: string | null;
  environmentId: string | null;
  /** Null if it is not synced yet, or was deleted. */
  environment: Environment | null;
  /** Null for a folder on another computer, and until this computer's id is read. */
  folder: LocalFolderPlace | null;
  actions: EnvironmentActions | null;
}

/** Returns the Environment of the open conversation. */
export function useConversationEnvironment(): ConversationEnvironment {
  const conversationId = useOpenConversationRow((row) => row?.id ?? null);
  const environmentId = useOpenConversationRow((row) => row?.work_folder_id ?? null);
  // An id without a matching row gives null, so `environmentId` is what tells a conversation
  // without an Environment from one whose Environment is not there.
  const environment = useEnvironments(
    (state) => state.environments.find(({ id }) => id === environmentId) ?? null,
  );
  const thisComputerId = useThisComputer().computer.id ?? null;

  // A cloud Environment is in reach from any computer, a local one only from the computer it
  // belongs to. The null check has to stay first, because the later conditions read the
  // Environment.
  const isInReach =
    environment !== null &&
    (environment.kind === 'cloud' || isLocalEnvironmentOfThisComputer(environment, thisComputerId));
  // Out of reach, the hook gets null instead of being skipped, since React needs the same hooks in
  // the same order on each render.
  const { folder } = useSteadyFolder(isInReach ? localFolderPlaceOf(environment) : null);
  const actions = useConversationEnvironmentActions(environment, thisComputerId);

  return { conversationId, environmentId, environment, folder, actions };
}

export function ConversationEnvironmentActions({ children }: { children: ReactNode }) {
  return (
    <EnvironmentActionsContext value={useConversationEnvironment().actions}>
      {children}
    </EnvironmentActionsContext>
  );
}
