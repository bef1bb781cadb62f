import { localFolderPlaceOf } from '@velmora/core/ai-agent/environments/local-folder-place-of';
import { type LocalFolderPlace, placeKeyOf } from '@velmora/core/platform/local-folder-place';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import type { Companion } from '../computer-parts/companion';
import type { ReportedThisComputer } from '../computer-parts/desktop-this-computer';
import { type LastUsedWork, whileLastUsed } from '../computer-parts/while-last-used';
import { type EnvironmentRows, ENVIRONMENTS_NOT_READ } from './environment-rows';

export interface GoneEnvironmentsParts {
  thisComputer: ReportedThisComputer;
  programWindows: LastUsedWork['programWindows'];
  folderForgetting: VelmoraDesktop['folderForgetting'];
  rows: EnvironmentRows;
  /** True as soon as a sign-out has begun. It clears the table, but the person keeps their folders. */
  isPaused(): boolean;
}

/**
 * When an Environment is deleted on any device, its folder is removed from the picked folders of this computer. A page
 * also sends the main process the complete list, once, when its window is first the Last-used Window. That includes
 * what was deleted while the program was closed.
 */
export function createGoneEnvironments(parts: GoneEnvironmentsParts): Companion {
  const { thisComputer, programWindows, folderForgetting, rows, isPaused } = parts;
  let hasSentCompleteList = false;

  function startWork(person: string): () => void {
    let isStopped = false;
    let stopWatching = () => {};
    const isOver = () => isStopped || isPaused();

    async function watch(computerId: string): Promise<void> {
      if (isOver()) return;
      let mustSendCompleteList = !hasSentCompleteList;
      hasSentCompleteList = true;
      // Before the first sync the table is empty, and every folder would be removed.
      await rows.firstSync();
      if (isOver()) return;

      // Compares places instead of rows, because two Environments may share a folder.
      let seen = new Map<string, LocalFolderPlace>();
      stopWatching = rows.watchRows((read) => {
        if (isOver()) return;
        const places = read.filter((row) => row.computer_id === computerId).map(localFolderPlaceOf);
        const named = new Map(places.map((place) => [placeKeyOf(place), place]));
        for (const [key, place] of seen) {
          if (!named.has(key)) folderForgetting.forget(place, person).catch(warnOfForgetting);
        }
        seen = named;
        if (mustSendCompleteList)
          folderForgetting.keepHeld([...named.values()], person).catch(warnOfForgetting);
        mustSendCompleteList = false;
      });
    }

    if (!isPaused()) {
      thisComputer
        .id()
        .then(watch, (error: unknown) => console.warn('[GoneEnvironments] this computer is not known', error))
        .catch((error: unknown) => console.warn(ENVIRONMENTS_NOT_READ, error));
    }
    return () => {
      isStopped = true;
      stopWatching();
    };
  }

  return ({ startUp }) => whileLastUsed({ programWindows, start: () => startWork(startUp.currentUser.id) });
}

const warnOfForgetting = (error: unknown) =>
  console.warn('[GoneEnvironments] the picked folders were not changed', error);
