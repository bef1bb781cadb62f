import type { EnvironmentPick } from '@velmora/core/ai-agent/environments/default-environment';
import type { AiSliceCreator } from './ai-chat-state';

/**
 * Stores the Environment picked for the next task apart from that of a running task, so that a later pick is never
 * mistaken for the one in which the task works.
 */
export interface AiEnvironmentSlice {
  /**
   * The Environment for the next task, by the id of the conversation or draft. Null means that the person has removed
   * the Environment, and a missing key that nothing was picked.
   */
  pickedEnvironments: Readonly<Record<string, EnvironmentPick | null>>;
  rememberDraftEnvironment(key: string, environment: EnvironmentPick | null): void;
  forgetDraftEnvironment(key: string): void;
  /**
   * The Environments that this window has saved for tasks, by conversation id. Each is used until the row has synced.
   */
  taskEnvironments: Readonly<Record<string, SavedEnvironment>>;
  rememberTaskEnvironment(conversationId: string, saved: SavedEnvironment): void;
  forgetTaskEnvironment(conversationId: string): void;
}

export interface SavedEnvironment {
  environment: EnvironmentPick | null;
  /** The time of the site's clock. */
  savedAt: string;
}

export function createAiEnvironmentSlice(): AiSliceCreator<AiEnvironmentSlice> {
  return (set, get) => ({
    pickedEnvironments: {},
    rememberDraftEnvironment: (key, environment) =>
      set({ pickedEnvironments: { ...get().pickedEnvironments, [key]: environment } }),
    forgetDraftEnvironment(key) {
      const { [key]: forgotten, ...pickedEnvironments } = get().pickedEnvironments;
      if (forgotten !== undefined) set({ pickedEnvironments });
    },
    taskEnvironments: {},
    rememberTaskEnvironment: (id, saved) =>
      set({ taskEnvironments: { ...get().taskEnvironments, [id]: saved } }),
    forgetTaskEnvironment(id) {
      const { [id]: forgotten, ...taskEnvironments } = get().taskEnvironments;
      if (forgotten) set({ taskEnvironments });
    },
  });
}
