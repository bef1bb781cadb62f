import { errorMessage } from '@velmora/core/http/failure-lines';
import { deleteNameMatches } from '@velmora/core/settings/project/profile/profile-form';
import { DELETE_PROJECT_FAILED } from '@velmora/core/settings/project/profile/profile-words';
import { createStore } from 'zustand/vanilla';

export interface ProjectDeleteState {
  open: boolean;
  typedName: string;
  busy: boolean;
  error: string;
  openDelete(): void;
  type(words: string): void;
  cancel(): void;
  /** Returns whether the project was deleted. */
  confirm(projectName: string): Promise<boolean>;
}

export function createProjectDeleteStore({ remove }: { remove(): Promise<void> }) {
  return createStore<ProjectDeleteState>((set, get) => ({
    open: false,
    typedName: '',
    busy: false,
    error: '',
    openDelete: () => set({ open: true, typedName: '', error: '' }),
    type: (typedName) => set({ typedName }),
    cancel: () => set({ open: false }),
    async confirm(projectName) {
      const { busy, typedName } = get();
      if (busy || !deleteNameMatches(typedName, projectName)) return false;
      set({ busy: true, error: '' });
      try {
        await remove();
        set({ open: false });
        return true;
      } catch (error) {
        set({ error: errorMessage(error, DELETE_PROJECT_FAILED) });
        return false;
      } finally {
        set({ busy: false });
      }
    },
  }));
}
