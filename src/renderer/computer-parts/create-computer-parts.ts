/*
 * Builds the page's parts for this computer at once, but imports the work that communicates with
 * the site only when it is needed. That happens when someone asks for the id, or when the page is
 * idle after the companions were started. The listeners, the pause flag and the set of last
 * answers live here and not in the imported work, so that callers can subscribe, pause, stop work
 * or sign out before it has loaded.
 */
import type { HttpClient } from '@velmora/core/http/http-client';
import { createListeners } from '@velmora/core/async/listeners';
import { logError } from '@velmora/core/http/log-error';
import type {
  Connectivity,
  ConversationWork,
  PlatformInterfaces,
} from '@velmora/core/platform/platform-interfaces';
import type { TokenSource } from '@velmora/core/sign-in/token-source';
import { systemTimers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';
import type { OwnerCopy } from '@velmora/core/web/owner-copy/owner-copy';
import { createOwnerCopyStore } from '@velmora/core/web/owner-copy/owner-copy-store';
import { whenIdle } from '@velmora/core/web/when-idle';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { desktopBuiltInBrowser } from '../built-in-browser/desktop-built-in-browser';
import { desktopFolderPicking } from '../work-folder/desktop-folder-picking';
import type { Companion } from './companion';
import type { ComputerWork } from './create-computer-work';

/** The page's parts that work for the computer on which it runs. */
export interface ComputerParts extends Required<
  Pick<PlatformInterfaces, 'thisComputer' | 'builtInBrowser' | 'folderPicking' | 'localFolderActions'>
> {
  /** Stores the id that the site gave this computer. */
  thisComputerCopy: OwnerCopy<string>;
  /** After `pause`, this page removes no more folders from the picked ones. */
  goneEnvironments: { pause(): void };
  /** Answers the requests that this page carries out. Settles soon, even if the site stays silent. */
  answerBeforeSignOut(): Promise<unknown>;
  companions(): readonly Companion[];
}

export interface ComputerSurroundings {
  bridge: VelmoraDesktop;
  http: HttpClient;
  tokens: Pick<TokenSource, 'current'>;
  connectivity: Connectivity;
}

/**
 * Limits how long a silent site can hold up the sign-out.
 */
const LAST_ANSWERS_WITHIN_MS = 1_000;

export function createComputerParts(surroundings: ComputerSurroundings): ComputerParts {
  const { bridge } = surroundings;
  const thisComputerCopy = createOwnerCopyStore<string>('chat-config', 'this-computer');
  // Passes on the ids of the imported work. Subscribing here does not load that work, and
  // subscriptions made before it loads still receive its later ids.
  const newIds = createListeners<[id: string]>();
  let isForgettingPaused = false;
  const workStops = createListeners<[ConversationWork]>();
  const lastAnswers = new Set<() => Promise<unknown>>();
  const stopWork = async (stopped: ConversationWork) => {
    workStops.tell(stopped);
    // Both runners are asked at the same time. The promise rejects if either of them fails.
    await Promise.all([bridge.folderRunner.stopWork(stopped), bridge.browserRunner.stopWork(stopped)]);
  };

  // Loaded at its first use, because no first screen needs the part that communicates with the site.
  let work: Promise<ComputerWork> | undefined;
  // The promise itself is stored, not its result, so callers that come while the import is running
  // share it and only one ComputerWork is made.
  const loadWork = () =>
    (work ??= import('./create-computer-work').then(({ createComputerWork }) => {
      const made = createComputerWork({
        ...surroundings,
        thisComputerCopy,
        // Passed as a function, because a plain boolean would keep the value it had when the work
        // was loaded.
        isForgettingPaused: () => isForgettingPaused,
        stopWork,
        onWorkStopped: workStops.on,
        // The function returned removes the answer again, so that sign-out calls only those still
        // registered.
        beforeSignOut(answer) {
          lastAnswers.add(answer);
          return () => void lastAnswers.delete(answer);
        },
      });
      made.thisComputer.subscribe(newIds.tell);
      return made;
    }));

  const startCompanions: Companion = (shell) => {
    let isStopped = false;
    let stops: (() => void)[] = [];
    // Before the first screen is drawn, loading this work would delay it.
    whenIdle(() => {
      // The shell may be gone before the page is idle. Then the work is not even loaded for it.
      if (isStopped) return;
      loadWork()
        .then(({ companions }) => {
          // Checked again, because the stop can also come during the import. At that time `stops`
          // is still empty, so companions started now would never be stopped.
          if (!isStopped) stops = companions().map((companion) => companion(shell));
        })
        .catch((error: unknown) => logError('[Computer] the work for this computer did not start', error));
    });
    return () => {
      isStopped = true;
      for (const stop of stops) stop();
    };
  };

  return {
    thisComputer: {
      id: async () => (await loadWork()).thisComputer.id(),
      subscribe: newIds.on,
      stopWork,
    },
    thisComputerCopy,
    goneEnvironments: { pause: () => void (isForgettingPaused = true) },
    // Calls the answers that are registered at this moment, and settles without delay if there are
    // none. Failures and the time limit are swallowed, so that the sign-out can go on either way.
    answerBeforeSignOut: () =>
      withinTime(
        () => Promise.all([...lastAnswers].map((answer) => answer())),
        LAST_ANSWERS_WITHIN_MS,
        systemTimers,
      ).catch(() => {}),
    builtInBrowser: desktopBuiltInBrowser(bridge.builtInBrowser),
    folderPicking: desktopFolderPicking(bridge),
    localFolderActions: bridge.localFolder,
    // One companion stands for all of them, because the real list is known only after the import.
    companions: () => [startCompanions],
  };
}
