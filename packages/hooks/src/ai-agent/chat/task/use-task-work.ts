/*
 * Gives the screen of an open task its status lines and, while the task is working, the means to
 * stop it. The chat supplies the conversation and the connection, the task panel tells whether and
 * where work is running, and the stop store carries out the stop. The hooks all run before the
 * first early return, because React needs the same hook order in each render.
 */
import { isLocalEnvironmentOfThisComputer } from '@velmora/core/ai-agent/environments/environment';
import { openTaskConversationId } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { STOP_WORK_LABEL } from '@velmora/core/ai-agent/task/task-panel-words';
import type { WorkStatusLine } from '@velmora/core/ai-agent/task/work-status';
import type { WorkStop } from '@velmora/core/conversation/work-stop';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import { useThisComputerId } from '../../this-computer/use-this-computer-id';
import { useAiChat, useAiChatStores } from '../ai-chat-context';
import { useOpenConversationRow } from '../list/use-open-conversation-row';
import { useStopWork, useTaskPanel, useEnvironments } from '../visit/visit-store-hooks';

export interface TaskWork {
  workStatus: readonly WorkStatusLine[];
  /** Only set while the task is being worked on. */
  workStop: WorkStop | null;
}

/**
 * One shared array keeps the reference stable across renders without an open task.
 */
const NO_STATUS: readonly WorkStatusLine[] = [];

/** `showNotice` may be called after the person has left the app, so it must not depend on this screen. */
export function useTaskWork(showNotice: (words: string) => void): TaskWork {
  const conversationId = useAiChat(openTaskConversationId);
  const online = useAiChat((state) => state.online);
  const working = useTaskPanel((state) => state.working);
  const workStatus = useTaskPanel((state) => state.workStatus);
  const stopping = useStopWork(
    (state) => conversationId !== null && state.stoppingIds.includes(conversationId),
  );
  const stopWork = useStopWork((state) => state.stopWork);
  const worksInEnvironment = useTaskPanel((state) => state.worksInEnvironment);
  const environmentId = useOpenConversationRow((row) => row?.work_folder_id);
  // While the Subtasks wait for a busy Environment this stays undefined, so a stop names no folder
  // and `isHere` is false.
  const environment = useEnvironments((state) =>
    worksInEnvironment ? state.environments.find(({ id }) => id === environmentId) : undefined,
  );
  const thisComputerId = useThisComputerId(useAiChatStores().parts.thisComputer) ?? null;

  if (conversationId === null) return { workStatus: NO_STATUS, workStop: null };
  if (!working) return { workStatus, workStop: null };

  const stop = async () => {
    // A second press during a running stop resolves to null, so it shows no notice.
    const notice = await stopWork(conversationId, environment);
    if (notice) showNotice(notice);
  };
  // Commands on this computer can be stopped without a connection.
  const isHere = environment !== undefined && isLocalEnvironmentOfThisComputer(environment, thisComputerId);
  // Offline with a local Environment, this is undefined and the stop stays available.
  const unavailable = isHere ? undefined : (readOnlyReasonOf(online) ?? undefined);
  return {
    workStatus,
    workStop: { label: STOP_WORK_LABEL, stopping, unavailable, onStop: () => void stop() },
  };
}
