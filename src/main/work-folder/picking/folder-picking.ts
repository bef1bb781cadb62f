/*
 * Lets the person choose a folder in a dialog and remembers it as picked. The requested place
 * decides the way: without a distribution the folder must lie outside every WSL share, and with
 * one it must lie in that distribution's share. In both cases the real path is resolved before
 * `rememberFolder` gets it, so a link is not what gets remembered.
 */
import { realpath } from 'node:fs/promises';
import type { FolderPickPlace, FolderPickRefusal } from '@velmora/core/platform/folder-picking';
import type { PickedLocalFolder } from '../../../shared/velmora-desktop';
import type { ShellBoxes, ShellWindow } from '../../desktop-shell/desktop-shell';
import { fromShare, toShare } from '../wsl/share-paths';
import { printedLine, type WslRunner } from '../wsl/wsl-runner';
import type { PickedFolders } from './picked-folders';
import { rememberFolder } from './remember-folder';

export interface FolderPicking {
  /** Returns null if the person closed the dialog. */
  pick(
    window: ShellWindow | null,
    place: FolderPickPlace,
  ): Promise<PickedLocalFolder | FolderPickRefusal | null>;
}

export interface FolderPickingParts {
  readonly showOpenDialog: ShellBoxes['pickFolder'];
  readonly pickedFolders: PickedFolders;
  wslRunner(distribution: string): WslRunner;
}

export const PICK_IT_AS_WSL = '這個資料夾在 WSL 裡。請先把位置改成它所在的 WSL 發行版，再選一次。';
export const NOT_IN_THE_DISTRIBUTION = '這個資料夾不在 {distribution} 裡。請選擇 {distribution} 裡的資料夾。';

export function createFolderPicking({
  showOpenDialog,
  pickedFolders,
  wslRunner,
}: FolderPickingParts): FolderPicking {
  async function pickOnThisComputer(window: ShellWindow | null) {
    const chosen = await showOpenDialog(window);
    if (!chosen) return null;
    if (fromShare(chosen)) return { refusal: PICK_IT_AS_WSL };
    const path = await realpath(chosen);
    // A drive letter or a link can lead into the share of a WSL distribution, too.
    return fromShare(path) ? { refusal: PICK_IT_AS_WSL } : rememberFolder(pickedFolders, { path });
  }

  async function pickInWsl(window: ShellWindow | null, wslDistribution: string) {
    const chosen = await showOpenDialog(window, { startAt: toShare(wslDistribution, '/home') });
    if (!chosen) return null;
    const shared = fromShare(chosen);
    // A folder outside any share gives undefined here, which differs from every name and is
    // refused too. Case is ignored, so "Ubuntu" and "ubuntu" are the same distribution.
    if (shared?.distribution.toLowerCase() !== wslDistribution.toLowerCase()) {
      // A function is used because `replaceAll` would interpret signs such as `$&` in a plain
      // replacement string.
      return { refusal: NOT_IN_THE_DISTRIBUTION.replaceAll('{distribution}', () => wslDistribution) };
    }
    // The path is resolved inside the distribution, where its links have their meaning. `-e` fails
    // if anything in the path is missing.
    const real = await wslRunner(wslDistribution)(['realpath', '-e', '--', shared.path]);
    return real.exitCode === 0
      ? rememberFolder(pickedFolders, { path: printedLine(real), wslDistribution })
      : null;
  }

  return {
    pick: (window, { wslDistribution }) =>
      wslDistribution === undefined ? pickOnThisComputer(window) : pickInWsl(window, wslDistribution),
  };
}
