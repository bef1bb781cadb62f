import type { EnvironmentPick } from '@velmora/core/ai-agent/environments/default-environment';
import type { AiSliceCreator } from './ai-chat-state';

/**
 * Stores the Environment picked for the next task apart from that of a running task, so that a later pick is never
 * mistaken for the folder in which the task works.
 */
export interface AiWorkFolderSlice {
  /**
   * The Environment for the next task, by the id of the conversation or draft. Null means that the person has removed
   * the Environment, and a missing key that nothing was picked.
   */
  pickedFolders: Readonly<Record<string, EnvironmentPick | null>>;
  rememberDraftFolder(key: string, folder: EnvironmentPick | null): void;
  forgetDraftFolder(key: string): void;
  /**
   * The Environments that this window has saved for tasks, by conversation id. Each is used until the row has synced.
   */
  taskFolders: Readonly<Record<string, SavedFolder>>;
  rememberTaskFolder(conversationId: string, saved: SavedFolder): void;
  forgetTaskFolder(conversationId: string): void;
}

export interface SavedFolder {
  folder: EnvironmentPick | null;
  /** The time of the site's clock. */
  savedAt: string;
}

export function createAiWorkFolderSlice(): AiSliceCreator<AiWorkFolderSlice> {
  return (set, get) => ({
    pickedFolders: {},
    rememberDraftFolder: (key, folder) => set({ pickedFolders: { ...get().pickedFolders, [key]: folder } }),
    forgetDraftFolder(key) {
      const { [key]: forgotten, ...pickedFolders } = get().pickedFolders;
      if (forgotten !== undefined) set({ pickedFolders });
    },
    taskFolders: {},
    rememberTaskFolder: (id, saved) => set({ taskFolders: { ...get().taskFolders, [id]: saved } }),
    forgetTaskFolder(id) {
      const { [id]: forgotten, ...taskFolders } = get().taskFolders;
      if (forgotten) set({ taskFolders });
    },
  });
}
