import { logError } from '@velmora/core/http/log-error';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';
import type { OwnerCopy } from '@velmora/core/web/owner-copy/owner-copy';

/**
 * A step that takes longer continues in the background, so that it delays neither the next steps nor the next
 * sign-in.
 */
const STEP_LIMIT_MS = 15_000;

export interface DeviceClearing {
  /** Settles when every step was tried. Never fails. */
  clear(): Promise<void>;
  /**
   * Must be called as soon as the person is signed out. Stops what the agent left running, because the clearing may wait
   * for hours until the person has copied their text. Also records that the device must be cleared, in case the program
   * is closed before that is done.
   */
  begin(): void;
  /**
   * Finishes a clearing that was interrupted when the program was closed. Must be called before stored data is read.
   */
  finish(): Promise<void>;
}

/** This key exists in the local storage until the clearing has ended. */
const UNFINISHED_KEY = 'device-clearing';

type Work = () => unknown;

export interface DeviceClearingParts {
  localMemory: Pick<LocalMemory, 'read' | 'write' | 'forget'>;
  closeOtherWindows: Work;
  stopForgettingEnvironments: Work;
  stopBackgroundCommands: Work;
  stopScreenRecordings: Work;
  clearBuiltInBrowser: Work;
  startUpCopy: Pick<OwnerCopy, 'clear'>;
  chatConfigCopy: Pick<OwnerCopy, 'clear'>;
  thisComputerCopy: Pick<OwnerCopy, 'clear'>;
  clearLocalWorkspaceStore: Work;
  clearKeptPictures: Work;
  clearTaskbarCount: Work;
  clearImageEditorDraft: Work;
  clearKeptRowFilters: Work;
  clearKeptAnswers: Work;
  forgetUnsentEdits: Work;
  clearPendingChildBlocks: Work;
  deleteDatabases: Work;
}

/**
 * Clears everything that the program has stored on the computer for the signed-in person. Whatever stores new data
 * for a person must be cleared here too, because the next person must not find it.
 */
export function createDesktopDeviceClearing(
  parts: DeviceClearingParts,
  timers: Pick<Timers, 'after'> = systemTimers,
): DeviceClearing {
  type Step = readonly [name: string, work: Work];
  const agentsWork: readonly Step[] = [
    ['the set of Background Commands', parts.stopBackgroundCommands],
    ['the Screen Recording', parts.stopScreenRecordings],
  ];
  // The order matters: work that is still running for the person ends before the stores that it reads are cleared.
  const clearings: readonly Step[] = [
    ['the forgetting of the Environments', parts.stopForgettingEnvironments],
    // Stopped here even after `begin`, because another window could start more until it was closed.
    ...agentsWork,
    ["the Built-in Browser's data", parts.clearBuiltInBrowser],
    ['the sender of unsent edits', parts.forgetUnsentEdits],
    ['the kept start-up data', () => parts.startUpCopy.clear()],
    ['the kept Client Config', () => parts.chatConfigCopy.clear()],
    ['the kept id of this Computer', () => parts.thisComputerCopy.clear()],
    ['the Local Workspace Store', parts.clearLocalWorkspaceStore],
    ['the store of Kept Pictures', parts.clearKeptPictures],
    ['the Taskbar Count', parts.clearTaskbarCount],
    ["the image editor's draft", parts.clearImageEditorDraft],
    ['the kept Row Filters', parts.clearKeptRowFilters],
    ['the kept answers to the agent', parts.clearKeptAnswers],
    ['the queue of page links', parts.clearPendingChildBlocks],
    // Cleared rows can still be read in the files of a database until it is deleted.
    ['the set of databases', parts.deleteDatabases],
  ];

  async function attempt(work: Work, errorText: string): Promise<void> {
    try {
      await withinTime(async () => work(), STEP_LIMIT_MS, timers);
    } catch (error) {
      logError(`[sign-in] ${errorText}:`, error);
    }
  }

  function recordAsNeeded(): void {
    try {
      parts.localMemory.write(UNFINISHED_KEY, '1');
    } catch (error) {
      logError("[sign-in] it was not recorded that the device's data must be deleted:", error);
    }
  }

  async function clear(): Promise<void> {
    recordAsNeeded();
    // The other windows use the same stores.
    await attempt(parts.closeOtherWindows, 'the other windows were not closed');
    for (const [name, work] of clearings) await attempt(work, `${name} was not cleared`);
    parts.localMemory.forget(UNFINISHED_KEY);
  }

  return {
    clear,
    begin() {
      recordAsNeeded();
      for (const [name, stop] of agentsWork) void attempt(stop, `${name} was not stopped`);
    },
    async finish() {
      if (parts.localMemory.read(UNFINISHED_KEY) !== null) await clear();
    },
  };
}
