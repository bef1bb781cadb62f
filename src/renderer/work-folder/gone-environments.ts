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
  /** True from the moment a sign-out begins: it empties the table, but the person keeps their folders. */
  isPaused(): boolean;
}

/**
 * When an Environment is deleted on any client, its folder stops being a picked folder of this computer. Once for
 * each page the main process also gets the whole list, which covers what was deleted while the program was closed.
 */
export function createGoneEnvironments(parts: GoneEnvironmentsParts): Companion {
  const { thisComputer, programWindows, folderForgetting, rows, isPaused } = parts;
  let hasOfferedHold = false;

  function startWork(person: string): () => void {
    let isStopped = false;
    let stopWatching = () => {};
    const isOver = () => isStopped || isPaused();

    async function watch(computerId: string): Promise<void> {
      if (isOver()) return;
      let owesHold = !hasOfferedHold;
      hasOfferedHold = true;
      // A read that began before the first sync finds the table empty, and would take every folder away.
      await rows.firstSync();
      if (isOver()) return;

      // By place, not by row: two Environments may share a folder.
      let seen = new Map<string, LocalFolderPlace>();
      stopWatching = rows.watchRows((read) => {
        if (isOver()) return;
        const places = read.filter((row) => row.computer_id === computerId).map(localFolderPlaceOf);
        const named = new Map(places.map((place) => [placeKeyOf(place), place]));
        for (const [key, place] of seen) {
          if (!named.has(key)) folderForgetting.forget(place, person).catch(warnOfForgetting);
        }
        seen = named;
        if (owesHold) folderForgetting.keepHeld([...named.values()], person).catch(warnOfForgetting);
        owesHold = false;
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
