import { stopTaskWork } from '@velmora/core/ai-agent/requests/task-requests';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { AiChatEnvironment } from '../ai-chat-environment';

export const STOP_WORK_FAILED = '無法停止工作，請再試一次。';

export interface StopWorkState {
  stopping: boolean;
  /** Resolves to a notice for the person, or null. Whether the work has stopped is read from the synced row. */
  stopWork(conversationId: string): Promise<string | null>;
}

export type StopWorkStore = StoreApi<StopWorkState>;

export function createStopWorkStore({
  http,
  connectivity,
}: Pick<AiChatEnvironment, 'http' | 'connectivity'>): StopWorkStore {
  return createStore<StopWorkState>()((set, get) => ({
    stopping: false,
    async stopWork(conversationId) {
      if (get().stopping || !connectivity.isOnline()) return null;
      set({ stopping: true });
      const outcome = await stopTaskWork(http, conversationId);
      set({ stopping: false });
      return outcome.ok ? outcome.value : (outcome.refusal ?? STOP_WORK_FAILED);
    },
  }));
}
