import type { EnvironmentPick } from '@velmora/core/ai-agent/environments/default-environment';
import type { AiSliceCreator } from './ai-chat-state';

export interface AiWorkFolderSlice {
  /**
   * The Environment chosen for the next task, by conversation id or the draft's id. Null says that the
   * person took the Environment away; a missing key, that nothing was chosen.
   */
  pickedFolders: Readonly<Record<string, EnvironmentPick | null>>;
  rememberDraftFolder(key: string, folder: EnvironmentPick | null): void;
  forgetDraftFolder(key: string): void;
}

export function createAiWorkFolderSlice(): AiSliceCreator<AiWorkFolderSlice> {
  return (set, get) => ({
    pickedFolders: {},
    rememberDraftFolder: (key, folder) => set({ pickedFolders: { ...get().pickedFolders, [key]: folder } }),
    forgetDraftFolder(key) {
      const { [key]: forgotten, ...pickedFolders } = get().pickedFolders;
      if (forgotten !== undefined) set({ pickedFolders });
    },
  });
}
