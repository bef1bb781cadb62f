/*
 * Adapts the desktop bridge to the FolderPicking interface. Picked, newly made and default folders
 * all pass through one helper, which asks for this computer's key and adds it to the folder, while
 * a refusal is returned without that request.
 */
import type { FolderPicking, PickedFolder } from '@velmora/core/platform/folder-picking';
import type { PickedLocalFolder, VelmoraDesktop } from '../../shared/velmora-desktop';

/** The main process picks or creates the folder. The page adds the id by which the site knows this computer. */
export function desktopFolderPicking(
  bridge: Pick<VelmoraDesktop, 'folderPicking' | 'computer'>,
): FolderPicking {
  const { folderPicking, computer } = bridge;

  async function onThisComputer(folder: PickedLocalFolder | null): Promise<PickedFolder | null> {
    if (!folder) return null;
    const { path, name, wslDistribution } = folder;
    const { key } = await computer.describe();
    // An undefined or empty distribution spreads an empty object, so the result lacks the field
    // instead of holding undefined.
    return { computerKey: key, path, name, ...(wslDistribution ? { wslDistribution } : {}) };
  }

  return {
    distributions: async () => [...(await folderPicking.distributions())],
    async pick(place) {
      const picked = await folderPicking.pick(place);
      return picked && 'refusal' in picked ? { refusal: picked.refusal } : onThisComputer(picked);
    },
    make: async (name, place) => onThisComputer(await folderPicking.make(name, place)),
    defaultFolder: async () => onThisComputer(await folderPicking.defaultFolder()),
  };
}
