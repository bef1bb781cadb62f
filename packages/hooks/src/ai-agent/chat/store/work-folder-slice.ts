import type { EnvironmentPick } from '@velmora/core/ai-agent/environments/default-environment';
import type { AiSliceCreator } from './ai-chat-state';

/**
 * A pick before a task and the Environment of a task are kept apart, so that a pick which the task did not begin with is
 * never taken for the folder that it works in.
 */
export interface AiWorkFolderSlice {
  /**
   * The Environment chosen for the next task, by conversation id or the draft's id. Null says that the
   * person took the Environment away; a missing key, that nothing was chosen.
   */
  pickedFolders: Readonly<Record<string, EnvironmentPick | null>>;
  rememberDraftFolder(key: string, folder: EnvironmentPick | null): void;
  forgetDraftFolder(key: string): void;
  /** What the site took from here as a task's Environment, by conversation id. It stands in for the row until the sync. */
  taskFolders: Readonly<Record<string, TakenFolder>>;
  rememberTaskFolder(conversationId: string, taken: TakenFolder): void;
  forgetTaskFolder(conversationId: string): void;
}

export interface TakenFolder {
  folder: EnvironmentPick | null;
  /** By the site's clock. */
  takenAt: string;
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
    rememberTaskFolder: (id, taken) => set({ taskFolders: { ...get().taskFolders, [id]: taken } }),
    forgetTaskFolder(id) {
      const { [id]: forgotten, ...taskFolders } = get().taskFolders;
      if (forgotten) set({ taskFolders });
    },
  });
}
