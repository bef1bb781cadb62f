import { type LocalFolderPlace, placeKeyOf } from '@velmora/core/platform/local-folder-place';
import type { SignedRequestRunner } from '../../signed-requests/signed-request-runner';
import type { BackgroundCommands } from '../commands/background-commands';
import type { PickedFolders } from './picked-folders';

/** When the last Environment of a folder is gone, removes it from the picked folders and stops what runs in it. */
export interface FolderForgetting {
  /** Must be called when the person no longer has an Environment in the folder. */
  forget(folder: LocalFolderPlace, person: string): Promise<void>;
  /** Must be called with all folders in which the person has an Environment. Forgets all others for this person. */
  keepHeld(folders: readonly LocalFolderPlace[], person: string): Promise<void>;
}

export function createFolderForgetting(parts: {
  pickedFolders: PickedFolders;
  backgroundCommands: Pick<BackgroundCommands, 'stopAllIn'>;
  folderRunner: Pick<SignedRequestRunner, 'stopWork'>;
}): FolderForgetting {
  const { pickedFolders, backgroundCommands, folderRunner } = parts;
  function stopWorkIn(folder: LocalFolderPlace): void {
    // The empty id belongs to no conversation, so this only stops the requests in the folder that name none.
    folderRunner.stopWork({ conversationId: '', folder });
    backgroundCommands.stopAllIn(placeKeyOf(folder), 'stop_work');
  }
  return {
    async forget(folder, person) {
      if (await pickedFolders.forget(folder, person)) stopWorkIn(folder);
    },
    async keepHeld(folders, person) {
      for (const folder of await pickedFolders.keepHeld(folders, person)) stopWorkIn(folder);
    },
  };
}
