import type { Environment } from '@velmora/core/ai-agent/environments/environment';
import { stopTaskWork } from '@velmora/core/ai-agent/requests/task-requests';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { AiChatParts } from '../ai-chat-parts';
import { stopWorkHere } from './stop-work-here';

export const STOP_WORK_FAILED = '無法停止工作，請再試一次。';

export interface StopWorkState {
  /** The conversations whose work is being stopped. */
  stoppingIds: readonly string[];
  /**
   * Resolves to a notice for the person, or null. Whether the work has stopped is read from the synced row.
   * `environment` is the one in which the conversation's Subtasks are working.
   */
  stopWork(conversationId: string, environment?: Environment): Promise<string | null>;
}

export type StopWorkStore = StoreApi<StopWorkState>;

export function createStopWorkStore({
  http,
  thisComputer,
}: Pick<AiChatParts, 'http' | 'thisComputer'>): StopWorkStore {
  return createStore<StopWorkState>()((set, get) => ({
    stoppingIds: [],
    async stopWork(conversationId, environment) {
      if (get().stoppingIds.includes(conversationId)) return null;
      set({ stoppingIds: [...get().stoppingIds, conversationId] });
      void stopWorkHere(thisComputer, conversationId, environment);
      const outcome = await stopTaskWork(http, conversationId);
      set({ stoppingIds: get().stoppingIds.filter((id) => id !== conversationId) });
      return outcome.ok ? outcome.value : (outcome.refusal ?? STOP_WORK_FAILED);
    },
  }));
}
