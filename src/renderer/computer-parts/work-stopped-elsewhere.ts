import type { Environment } from '@velmora/core/ai-agent/environments/environment';
import { localFolderPlaceOf } from '@velmora/core/ai-agent/environments/local-folder-place-of';
import { aiConversationEndpoints } from '@velmora/core/ai-agent/requests/ai-conversation-endpoints';
import { readEnvironmentWorking } from '@velmora/core/coding/environment-requests';
import { call } from '@velmora/core/http/endpoint';
import { failureOf } from '@velmora/core/http/request-failures';
import type { LocalFolderActions } from '@velmora/core/platform/local-folder-actions';
import type { ConversationWork, ThisComputer } from '@velmora/core/platform/platform-interfaces';
import { readEnvironments } from '@velmora/sync/ai-agent/environment-reads';
import { ENVIRONMENT_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import type { Companion } from './companion';
import { createSyncedRows, loadPageChatStore, type SyncedRows } from './synced-rows';
import { type LastUsedWork, whileLastUsed } from './while-last-used';

const STOPPED = 'stopped';

export interface TaskRow {
  id: string;
  pauseReason: string | null;
  environment: Environment | undefined;
}

export interface WorkStoppedElsewhereParts {
  thisComputer: Pick<ThisComputer, 'id'>;
  programWindows: LastUsedWork['programWindows'];
  rows: Pick<SyncedRows<TaskRow>, 'watchRows'>;
  stopWork(work: ConversationWork): Promise<unknown>;
  localFolder: Pick<LocalFolderActions, 'listBackgroundCommands' | 'stopBackgroundCommand'>;
}

/**
 * Ends a conversation's work on this computer when the person has pressed 停止工作 on another device. The site cancels its
 * requests too, but this is lost while the live connection is down. The conversation's row is synced afterwards.
 * Also ends the Background Commands of a conversation that was deleted, because no screen shows them any more.
 */
export function workStoppedElsewhere(parts: WorkStoppedElsewhereParts): Companion {
  const { thisComputer, programWindows, rows, stopWork, localFolder } = parts;
  const knownIds = new Set<string>();
  let stoppedBefore: ReadonlySet<string> | null = null;

  return ({ http }) => {
    async function stop({ id, environment }: TaskRow, tasks: readonly TaskRow[]): Promise<void> {
      // The row may be old, and the agent may be working again.
      const now = await call(http, aiConversationEndpoints.read, { params: { conversationId: id } }).catch(
        () => null,
      );
      if (now && now.data.task_paused_reason !== STOPPED) return;
      const isHere = environment?.kind === 'local' && environment.computer_id === (await thisComputer.id());
      // Only one conversation at a time works in a folder, and that may be another one by now.
      const mayBeOthers = tasks.some(
        (task) => task.id !== id && task.environment?.id === environment?.id && task.pauseReason === null,
      );
      const isOthers = async () => {
        const working = await readEnvironmentWorking(http, environment!.id);
        // Without a response, nothing is stopped in the folder: a command that runs too long does less harm than one
        // that is cut off.
        return !working.ok || working.value;
      };
      const isOwn = isHere && !(mayBeOthers && (await isOthers()));
      await stopWork({ conversationId: id, ...(isOwn && { folder: localFolderPlaceOf(environment) }) });
    }

    async function stopIfDeleted(conversationId: string): Promise<void> {
      const commands = await localFolder.listBackgroundCommands(conversationId);
      if (!commands.ok || commands.value.length === 0) return;
      try {
        await call(http, aiConversationEndpoints.read, { params: { conversationId } });
        // The conversation exists, and only its row is missing on this computer.
        return;
      } catch (error) {
        if (failureOf(error)?.status !== 404) throw error;
      }
      await Promise.all(
        commands.value.map(({ id }) => localFolder.stopBackgroundCommand(conversationId, id)),
      );
    }

    function stopDeleted(tasks: readonly TaskRow[]): void {
      const ids = new Set(tasks.map(({ id }) => id));
      for (const id of knownIds) {
        if (ids.has(id)) continue;
        knownIds.delete(id);
        stopIfDeleted(id).catch((error: unknown) => {
          // Tried again when the rows change.
          knownIds.add(id);
          console.warn('[StoppedWork] the commands of a missing conversation were not stopped', id, error);
        });
      }
      for (const id of ids) knownIds.add(id);
    }

    const start = () =>
      rows.watchRows((tasks) => {
        stopDeleted(tasks);
        const stopped = tasks.filter(({ pauseReason }) => pauseReason === STOPPED);
        for (const task of stopped) {
          if (!stoppedBefore || stoppedBefore.has(task.id)) continue;
          stop(task, tasks).catch((error: unknown) =>
            console.warn('[StoppedWork] the work of a conversation was not stopped', task.id, error),
          );
        }
        stoppedBefore = new Set(stopped.map(({ id }) => id));
      });
    return whileLastUsed({ programWindows, start });
  };
}

export const pageTaskRows = (): SyncedRows<TaskRow> =>
  createSyncedRows({
    loadStore: loadPageChatStore,
    tables: ['ai_conversations', ...ENVIRONMENT_TABLES],
    async read(queries) {
      const [{ environments }, tasks] = await Promise.all([
        readEnvironments(queries),
        queries
          .selectFrom('aiConversations')
          .select(['id', 'taskPausedReason', 'workFolderId'])
          .where('mode', '=', 'task')
          .where('deletedAt', 'is', null)
          .execute(),
      ]);
      return tasks.map(({ id, taskPausedReason, workFolderId }) => ({
        id,
        pauseReason: taskPausedReason,
        environment: environments.find((environment) => environment.id === workFolderId),
      }));
    },
    failureLine: '[StoppedWork] the conversations were not read',
  });
